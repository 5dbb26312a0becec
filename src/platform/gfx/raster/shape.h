#pragma once

#include <algorithm>

#include "platform/gfx/raster/raster.h"
#include "platform/gfx/raster/tile.h"

namespace platform::raster {

// A primitive that waits to be drawn.
struct Shape {
    const gs::Vertex* corners[3];  // as many as the primitive has
    Primitive primitive;

    const gs::Vertex& operator[](int i) const { return *corners[i]; }
};

struct Point {
    i32 x, y;  // sixteenths of a pixel
};

inline Point place(const Paint& paint, const gs::Vertex& v) {
    return {v.x - paint.offsetX, v.y - paint.offsetY};
}

// The first pixel at or behind a place.
constexpr i32 pixelFrom(i32 sixteenths) { return (sixteenths + 15) >> 4; }

// The part of the scissor that a primitive can cover.
Box bounds(const Paint& paint, Primitive primitive, const gs::Vertex* vertices);

// The part of the scissor that lies in a tile.
inline Box scissorIn(const Paint& paint, const Tile& tile) {
    const Box& all = paint.scissor;
    return {std::max(all.left, tile.x), std::max(all.top, tile.y), std::min(all.right, tile.x + tileWidth),
            std::min(all.bottom, tile.y + tileHeight)};
}

// The pixels of a primitive in one tile: one run in each row, counted from the tile's first pixel.
struct Rows {
    struct Run {
        i16 left, right;  // right lies outside; empty when left >= right
    };
    i32 top, bottom;  // bottom lies outside
    Run run[tileHeight];
};

bool findRows(const Paint& paint, const Shape& shape, const Tile& tile, Rows& rows);  // false: there are none

}  // namespace platform::raster
