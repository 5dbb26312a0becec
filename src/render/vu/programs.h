#pragma once

#include "platform/packets.h"
#include "render/vu/common.h"

// The functions by which the programs draw the chunk in their input buffer, and the parameters that their
// shaders send.
namespace corvanta::vu {

void drawModelChunk(Vu1& unit, Loop loop);      // triangle strips, lit and tinted as the mode says
void drawLineChunk(Vu1& unit, Loop loop);       // lines and points
void drawSkinChunk(Vu1& unit, Loop loop);       // strips of people
void drawEnvMapChunk(Vu1& unit, Loop loop);     // strips textured with their reflection
void drawSphericalChunk(Vu1& unit, Loop loop);  // strips bent into an environment map of half the world
void drawSpecularChunk(Vu1& unit, Loop loop);   // strips whose alpha is their highlight
void drawBillboardChunk(Vu1& unit, Loop loop);  // squares that face the eye
void drawCrowdChunk(Vu1& unit, Loop loop);      // rows of spectators
void drawRaindropChunk(Vu1& unit, Loop loop);   // drops on the lens

struct SpecularParameters {
    Quadword spare0;
    Quadword lightDirection;  // towards the light
    Quadword spare1[2];
    Quadword power;  // the exponent p, (1 - p) times the bits of 1.0, -, the scale
    Quadword surfaceNormal;
    Quadword eyePoint;
};
static_assert(sizeof(SpecularParameters) == 7 * sizeof(Quadword));

struct CrowdParameters {
    Quadword spare;
    Quadword cellSize;  // x and y, as shares of the texture
    Quadword stripTag, fanTag;
};
static_assert(crowdParameters + offsetof(CrowdParameters, stripTag) / sizeof(Quadword) == crowdTags);

struct RaindropParameters {
    static constexpr u32 fanSize = 7;

    Quadword tag;
    Quadword colour;        // integers
    Quadword fan[fanSize];  // x and y: the centre, then the rim of radius 1, closed on itself
};

template <class Parameters>
const Parameters& parametersAt(const Vu1& unit, Place place) {
    return reinterpret_cast<const Parameters&>(unit.memory[place]);
}

}  // namespace corvanta::vu
