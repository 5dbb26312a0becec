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
    bool perspective;  // S and T are still to be divided by Q
};

// With 32 bits of fraction, modulo 2^64: a depth that leaves the range on the way to a pixel comes back
// there.
struct DepthPlane {
    u64 start, right = 0, down = 0;  // the start is that of pixel (0, 0)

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

inline __m128 colourOf(const gs::Vertex& v) {
    const __m128i zero = _mm_setzero_si128();
    const __m128i channels = _mm_unpacklo_epi16(_mm_unpacklo_epi8(_mm_loadu_si32(&v.r), zero), zero);
    return _mm_cvtepi32_ps(channels) + _mm_set1_ps(nudge);
}

// S and T or U and V in sixteenths of a texel, Q, fog.
inline __m128 textureOf(const Paint& paint, const gs::Vertex& v) {
    return paint.texelCoordinates ? _mm_set_ps(v.fog + nudge, v.q, v.v, v.u)
                                  : _mm_set_ps(v.fog + nudge, v.q, v.t * paint.height, v.s * paint.width);
}

// Those of the first vertex everywhere.
inline Values levelValues(const Paint& paint, const gs::Vertex& first, const gs::Vertex& last) {
    const Point p = place(paint, first);
    const __m128 still = _mm_setzero_ps();
    return {.colour = colourOf(paint.gouraud ? first : last),
            .colourRight = still,
            .colourDown = still,
            .texture = textureOf(paint, first),
            .textureRight = still,
            .textureDown = still,
            .x0 = f32(p.x) / 16,
            .y0 = f32(p.y) / 16,
            .perspective = paint.textured && !paint.texelCoordinates};
}

// Barycentric steps: how much of the differences from a triangle's first corner to its second and third one a
// pixel to the right and one down bring. The triangle must have an area.
class TriangleSlopes {
public:
    TriangleSlopes(const Paint& paint, const Shape& triangle) : v(triangle), a(place(paint, v[0])) {
        const Point b = place(paint, v[1]), c = place(paint, v[2]);
        const f64 scale = 16.0 / f64(i64(b.x - a.x) * (c.y - a.y) - i64(c.x - a.x) * (b.y - a.y));
        rightB = (c.y - a.y) * scale;
        rightC = (a.y - b.y) * scale;
        downB = (a.x - c.x) * scale;
        downC = (b.x - a.x) * scale;
    }

    DepthPlane depth() const {
        const f64 toB = f64(v[1].z) - v[0].z, toC = f64(v[2].z) - v[0].z;
        return {a, v[0].z, toB * rightB + toC * rightC, toB * downB + toC * downC};
    }

    Values values(const Paint& paint) const {
        Values values = levelValues(paint, v[0], v[2]);
        const auto setSteps = [&](__m128 toB, __m128 toC, __m128& right, __m128& down) {
            right = toB * f32(rightB) + toC * f32(rightC);
            down = toB * f32(downB) + toC * f32(downC);
        };
        if (paint.gouraud)
            setSteps(colourOf(v[1]) - values.colour, colourOf(v[2]) - values.colour, values.colourRight,
                     values.colourDown);
        if (paint.textured || paint.fogged)
            setSteps(textureOf(paint, v[1]) - values.texture, textureOf(paint, v[2]) - values.texture,
                     values.textureRight, values.textureDown);
        return values;
    }

private:
    const Shape& v;
    Point a;
    f64 rightB, rightC, downB, downC;
};

// Of a shape of any kind that has pixels.
Values valuesOf(const Paint& paint, const Shape& shape);
DepthPlane depthOf(const Paint& paint, const Shape& shape);

}  // namespace platform::raster
