#pragma once

#include <bit>
#include <optional>
#include <span>

#include "platform/vu1.h"

// What the programs of the vector unit have in common.
namespace corvanta::vu {

using platform::Vu1;

constexpr u32 memorySize = 1024;  // quadwords

// Quadwords of the unit's memory that shaders fill.
enum Place : u32 {
    objectMatrix = 0,
    secondMatrix = 4,  // the inverse of the object's; in the spherical program the camera's
    screenMatrix = 8,  // from the world to the screen, times the screen's scale
    screenOffset = 12,
    screenScale = 13,
    screenScaleInverse = 14,
    cameraPosition = 16,
    textureLevels = 17,    // integers: -, the view's share in K, the least and the greatest K
    viewZoom = 18,         // w: the zoom, divided by the distance of the near plane
    lightDirections = 19,  // a column for each light, and the ambient colour
    lightColours = 23,
    tint = 28,

    // Used by single programs.
    raindropParameters = 0,
    sphericalLights = 18,
    specularParameters = 19,
    crowdParameters = 19,
    crowdTags = 21,
    boneMatrices = 95,
};
constexpr u32 maxBones = 25;

// In the w of a position: the vertex completes no triangle.
constexpr f32 completesNothing = std::bit_cast<f32>(0x45400001);

// Where a program is entered, and where it keeps its state between calls: outside its input buffers.
struct Layout {
    std::span<const u16> entries;  // as in the catalogue
    u32 vertexLoop = 27;           // x: the entry of the loop that chunks run through
    u32 tags = 29;                 // the chunk's tag, followed by the one for triangles cut out of it
};

// Entries below 10 are the same in all programs; the others select a vertex loop.
void callEntry(Vu1& unit, const Layout& layout, u32 entry);

struct Loop {
    int mode;
    bool clips;
    u32 tags;  // of the layout
};
std::optional<Loop> selectedLoop(const Vu1& unit, const Layout& layout);

// The records of the chunk in the input buffer: as many as the chunk claims, but only those within the
// memory.
struct Records {
    Records(const Vu1& unit, u32 headerSize, u32 recordSize, u32 claimed);

    const Quadword* first;
    u32 count;
};

// Bits without a pattern, the same for the same seed and number.
constexpr u32 scramble(u32 seed, u32 number) {
    u32 bits = seed + (number + 1) * 0x9E3779B9;
    bits = (bits ^ bits >> 16) * 0x85EBCA6B;
    bits = (bits ^ bits >> 13) * 0xC2B2AE35;
    return bits ^ bits >> 16;
}

}  // namespace corvanta::vu
