#pragma once

#include "platform/gfx/raster/shape.h"

namespace platform::raster {

// The pixels of one tile as plain rows of 64. Colours are R, G, B, A bytes whatever the target's format:
// a 24-bit pixel has alpha 128, of a 16-bit one the missing bits are 0.
struct alignas(64) Tile {
    u32 colour[tileWidth * tileHeight];
    u32 depth[tileWidth * tileHeight];
    i32 x, y;  // of its first pixel
};

constexpr i32 rowsOfTile(const Target& target) {
    return target.format == gs::CT32 || target.format == gs::CT24 ? 32 : 64;
}

void loadColour(const Target& target, Tile& tile);
void storeColour(const Target& target, const Tile& tile);
void loadDepth(const Target& target, Tile& tile);
void storeDepth(const Target& target, const Tile& tile);

}  // namespace platform::raster
