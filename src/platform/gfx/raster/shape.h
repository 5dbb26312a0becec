#pragma once

#include "platform/gfx/raster/paint.h"
#include "platform/gfx/raster/raster.h"

namespace platform::raster {

constexpr i32 tileWidth = 64, tileHeight = 64;  // of the buffer; tiles of 32-bit formats are 32 high

// A part of the target in pixels; right and bottom lie outside.
struct Box {
    i32 left, top, right, bottom;
    bool empty() const { return left >= right || top >= bottom; }
};

// What changes evenly over a primitive. At pixel (x, y) a value is
// (start + (y - y0) * down) + (x - x0) * right, in single precision and in this order.
struct Values {
    f32 x0, y0;
    alignas(16) f32 colour[4], colourRight[4], colourDown[4];     // R, G, B, A
    alignas(16) f32 texture[4], textureRight[4], textureDown[4];  // S, T in sixteenths of a texel, Q, fog
    u64 depth, depthRight, depthDown;  // 32 bits of fraction, modulo 2^64; depth is that of pixel (0, 0)
    bool perspective;                  // S and T are still to be divided by Q
};

// The pixels of a primitive in one tile: one run in each row.
struct Rows {
    i32 top, bottom;                         // counted from the tile's first row; bottom lies outside
    u8 left[tileHeight], right[tileHeight];  // empty when left >= right
};

// The pixels that a primitive can cover, before the scissor.
Box bounds(const Paint& paint, Primitive primitive, const gs::Vertex* vertices);

// Finds the primitive's pixels in a part of a tile whose first pixel is (tileX, tileY). False: there are
// none.
bool findRows(const Paint& paint, Primitive primitive, const gs::Vertex* vertices, const Box& part, i32 tileX,
              i32 tileY, Rows& rows);
void findValues(const Paint& paint, Primitive primitive, const gs::Vertex* vertices, Values& values);

}  // namespace platform::raster
