#pragma once

#include <array>
#include <span>

#include "core/maths/vector.h"

namespace corvanta {

class Texture;

constexpr int detailClasses = 4;  // 0 is seen from farthest

// Packets that share a texture: a range of the landscape's packets for each detail class.
struct ChunkSet {
    std::array<u16, detailClasses> firstChunk{}, endChunk{};
    Texture* texture = nullptr;
};

// The landscape's settings for the view that is being drawn.
struct LandscapePassState {
    static constexpr size_t maxChunks = 7680;
    static constexpr u8 fadeMask = 0x7F;  // of a flag; opaque when all these bits are set
    static constexpr u8 crossing = 0x80;  // of a flag: the chunk needs clipping

    void SetWetness(f32 wetLevel) {
        wetColourFactor = 1 - 0.4f * wetLevel;
        wetAlphaFactor = 1 - 0.1f * wetLevel;
    }
    // `darkness` of the clouds, 0 to 1. The light that they leave comes from all sides, and is bluish.
    void SetCloudDarkness(f32 darkness) {
        daylight = v4f{1, 1, 1, 1} - v4f{0.42f, 0.36f, 0.28f, 0} * darkness;
        shadowDepth = (1 - darkness) * (1 - darkness);
    }

    u8 flags[maxChunks] = {};  // by packet; 0 is not drawn
    f32 wetColourFactor = 1;
    f32 wetAlphaFactor = 1;
    v4f daylight{1, 1, 1, 1};
    f32 shadowDepth = 1;
    i32 drawMode = 0;  // above 0 with crowds, and with pictures on the screens

    static LandscapePassState current;
};

// Each pass draws the flagged chunks of a set in one detail class, with the shader in force: first those that
// need clipping, then the others. Without any it writes nothing.
class LandscapeChunkPass {
public:
    static constexpr v4f noTint{1, 1, 1, 1};
    using Packets = std::span<const Quadword* const>;

    static void Plain(int detail, const ChunkSet& set, Packets packets);  // ignores their fade
    static void Faded(int detail, const ChunkSet& set, Packets packets, v4f tint = noTint);
    // For chunks whose vertices have normals.
    static void FadedMode6(int detail, const ChunkSet& set, Packets packets, v4f tint = noTint);
    static void FadedUntextured(int detail, const ChunkSet& set, Packets packets);
    // Darker when wet.
    static void WeatherFaded(int detail, const ChunkSet& set, Packets packets, v4f hue = noTint);
    static void FrameCopy(int detail, const ChunkSet& set, Packets packets);  // shows the last picture
    static void Specular(int detail, const ChunkSet& set, Packets packets);   // within a pass of highlights

    // Uses the transform and the texture in force.
    static void Bare(int detail, const ChunkSet& set, Packets packets);
};

}  // namespace corvanta
