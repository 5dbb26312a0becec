#pragma once

#include <emmintrin.h>

#include "platform/gfx/raster/paint.h"
#include "platform/gfx/raster/raster.h"

namespace platform::raster {

constexpr i32 tileWidth = 64, tileHeight = 64;  // of the buffer; tiles of 32-bit formats are 32 high

// What changes evenly over a primitive. At pixel (x, y) a value is
// (start + (y - y0) * down) + (x - x0) * right, in single precision and in this order.
struct Values {
    f32 x0, y0;
    __m128 colour, colourRight, colourDown;     // R, G, B, A
    __m128 texture, textureRight, textureDown;  // S, T in sixteenths of a texel, Q, fog
    u64 depth, depthRight, depthDown;  // 32 bits of fraction, modulo 2^64; depth is that of pixel (0, 0)
    bool perspective;                  // S and T are still to be divided by Q
};

// The pixels of a primitive in one tile: one run in each row, counted from the tile's first pixel.
struct Rows {
    struct Run {
        i16 left, right;  // right lies outside; empty when left >= right
    };
    i32 top, bottom;  // bottom lies outside
    Run run[tileHeight];
};

// The part of the scissor that a primitive can cover.
Box bounds(const Paint& paint, Primitive primitive, const gs::Vertex* vertices);

using Corners = const gs::Vertex* const[3];  // as many as the primitive has

// Finds the primitive's pixels in a part of a tile whose first pixel is (tileX, tileY). False: there are
// none.
bool findRows(const Paint& paint, Primitive primitive, Corners& vertices, const Box& part, i32 tileX,
              i32 tileY, Rows& rows);
void findValues(const Paint& paint, Primitive primitive, Corners& vertices, Values& values);

}  // namespace platform::raster
