#pragma once

#include "platform/gfx/raster/paint.h"

namespace platform::raster {

constexpr i32 tileWidth = 64, tileHeight = 32, tilePixels = tileWidth * tileHeight;

// A part of the target that one thread draws into. Its pixels are words in the order of a page of CT32 or
// Z32, so 32-bit buffers are drawn in place; of 16-bit ones the tile has a copy, with 0 for missing bits.
class Tile {
public:
    Tile(const Target& target, i32 left, i32 top, bool usesDepth);
    Tile(i32 left, i32 top);           // without a target, all pixels 0
    void store(bool withDepth) const;  // writes the copies back

    // The place of a pixel's colour, with x and y counted from the tile's first pixel; and the place of the
    // depth that belongs to a colour.
    static constexpr u32 place(u32 x, u32 y) {
        const auto bit = [](u32 value, u32 from, u32 to) { return (value >> from & 1) << to; };
        return bit(x, 0, 0) | bit(y, 0, 1) | bit(x, 1, 2) | bit(x, 2, 3) | bit(y, 1, 4) | bit(y, 2, 5) |
               bit(x, 3, 6) | bit(y, 3, 7) | bit(x, 4, 8) | bit(y, 4, 9) | bit(x, 5, 10);
    }
    static constexpr u32 depthPlace(u32 colourPlace) { return colourPlace ^ place(32, 16); }

    const i32 x, y;        // of its first pixel
    u32* colour;           // R, G, B, A bytes
    u32* depth = nullptr;  // only as many bits as the format has count

private:
    Target target;
    alignas(64) u32 colourCopy[tilePixels], depthCopy[tilePixels];
};

}  // namespace platform::raster
