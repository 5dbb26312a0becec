#pragma once

#include "platform/gfx/gs_texture.h"

namespace platform::raster {

// Where pixels go: one target for each batch.
struct Target {
    u32 page = 0, width64 = 0, format = 0;  // the colour buffer
    u32 depthPage = 0, depthFormat = 0;
};

// A part of the target in pixels; right and bottom are exclusive.
struct alignas(16) Box {
    i32 left, top, right, bottom;
    bool empty() const { return (left >= right) | (top >= bottom); }
};

// How the levels of a texture are read: a row of eight entries for each property, so that every pixel can
// look up its own level. Coordinates are in sixteenths of a texel. Each is reduced to the bits of `keep`,
// gets those of `set` and is limited to `low` and `high`, which are inside the texture.
struct TextureLevels {
    struct Both {
        i16 u, v;
        bool operator==(const Both&) const = default;
    };
    alignas(32) Both keep[8], low[8], high[8];
    Both step[8];  // in memory, from one texel to the next
    i32 first[8];  // where texel (0, 0) is
    f32 scale[8];  // for coordinates of level 0
    Both set[8];
    const gs::TexelPair* pairs;
    gs::Variety variety;
    u32 texel;  // any one of the texture, for when all are alike
};

// The drawing registers, translated into what the painters need. All defaults are zero, so that batches take
// no room in the program file.
struct Paint {
    bool drawsNothing = false;

    // Geometry.
    i32 offsetX = 0, offsetY = 0;  // sixteenths of a pixel
    Box scissor = {};
    bool gouraud = false;

    // Texture.
    bool textured = false;
    bool texelCoordinates = false;  // U, V instead of S, T, Q
    enum class Function : u8 { Modulate, Decal, Highlight, Highlight2 } function = Function::Modulate;
    bool textureAlpha = false;
    bool magnifyLinear = false, minifyLinear = false;
    enum class Levels : u8 { First, Nearest, Mixed } levels = Levels::First;  // when minified
    i32 lastLevel = 0;
    f32 levelScale = 0;         // sixteenths of a level for each halving of Q
    f32 levelBias = 0;          // sixteenths of a level
    f32 nearQ = 0;              // pixels with a larger Q are certainly magnified
    f32 width = 0, height = 0;  // of level 0, in sixteenths of a texel
    i32 fold[2] = {};           // bits of a coordinate that count, for U and V
    bool repeatsRegion = false;
    bool repeats = false;  // every level repeats in both directions, and is decoded as a whole
    TextureLevels level = {};

    bool fogged = false;
    u8 fogColour[4] = {};

    // Tests.
    bool alphaTest = false;
    i32 alphaLow = 0, alphaHigh = 0;  // passes inside these bounds, inclusive,
    bool alphaInverted = false;       // or outside them
    u32 failColour = 0;               // colour bits still written by a pixel that fails
    bool failDepth = false;           // its depth is still written
    bool destinationTest = false;
    u32 destinationFlip = 0;  // passes when bit 31 of the stored pixel XOR this is set
    enum class Depth : u8 { None, GreaterEqual, Greater } depthTest = Depth::None;
    bool depthWrite = false;
    u32 depthLimit = 0;

    // Blending: (a - b) x c / 128 + d.
    bool blend = false;
    enum Colour : u8 { Source, Destination, Zero };
    enum Factor : u8 { SourceAlpha, DestinationAlpha, Fixed };
    Colour a = Source, b = Source, d = Source;
    Factor c = SourceAlpha;
    u8 fixed = 0;
    bool clampColour = false;

    u32 keep = 0;  // colour bits that aren't written

    bool choosesLevels() const { return levels != Levels::First || magnifyLinear != minifyLinear; }
    bool writesOnlyAlpha() const { return (keep & 0xFFFFFF) == 0xFFFFFF; }
    bool usesDepth() const { return depthTest != Depth::None || depthWrite; }
};

Target targetOf(const gs::DrawState& state);
bool isColourFormat(u32 format);

// Translates all but the texture.
void translate(const gs::DrawState& state, Paint& paint);
void setTexture(const gs::DrawState& state, const gs::DecodedTexture* texture, Paint& paint);

}  // namespace platform::raster
