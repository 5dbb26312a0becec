#pragma once

#include <emmintrin.h>

#include <cmath>

#include "platform/gfx/raster/shape.h"

// What changes evenly over a primitive.
namespace platform::raster {

// At pixel (x, y) a value is (start + (y - y0) * down) + (x - x0) * right, in single precision and in this
// order.
struct Values {
    __m128 colour, colourRight, colourDown;     // R, G, B, A
    __m128 texture, textureRight, textureDown;  // S, T in sixteenths of a texel, Q, fog
    f32 x0, y0;
    bool perspective;  // S and T must still be divided by Q
};

// A depth with 32 fractional bits, modulo 2^64: one that leaves the range on its way to a pixel comes back.
struct DepthPlane {
    u64 start, right = 0, down = 0;  // `start` is the depth at pixel (0, 0)

    explicit DepthPlane(u32 depth) : start((u64(depth) << 32) + 0x80000000) {}
    DepthPlane(Point from, u32 depth, f64 perColumn, f64 perRow) : DepthPlane(depth) {
        right = fixed(perColumn);
        down = fixed(perRow);
        start -= fixed(((from.x & 15) * perColumn + (from.y & 15) * perRow) / 16);
        start -= u64(i64(from.x >> 4)) * right + u64(i64(from.y >> 4)) * down;
    }

    u64 at(i32 x, i32 y) const { return start + u64(x) * right + u64(y) * down; }

private:
    static u64 fixed(f64 value) {
        if (std::abs(value) >= 0x1p31) [[unlikely]]
            value -= 0x1p32 * std::floor(value * 0x1p-32 + 0.5);
        return u64(i64(value * 0x1p32));
    }
};

// Keeps evenly changing bytes from falling below a whole number that they should meet.
constexpr f32 nudge = 1.0f / 1024;

// For shapes of any kind that have pixels.
Values valuesOf(const Paint& paint, const Shape& shape);
DepthPlane depthOf(const Paint& paint, const Shape& shape);

}  // namespace platform::raster
