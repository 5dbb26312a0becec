#pragma once

#include <emmintrin.h>

#include "platform/gfx/raster/raster.h"
#include "platform/gfx/raster/tile.h"

namespace platform::raster {

// A primitive that waits to be drawn.
struct Shape {
    const gs::Vertex* corners;  // as many as the primitive has
    Primitive primitive;

    const gs::Vertex& operator[](int i) const { return corners[i]; }
};

struct Point {
    i32 x, y;  // sixteenths of a pixel
};

inline Point place(const Paint& paint, const gs::Vertex& v) {
    return {v.x - paint.offsetX, v.y - paint.offsetY};
}

// The part of the scissor that a primitive can cover.
inline Box bounds(const Paint& paint, Primitive primitive, const gs::Vertex* vertices) {
    // X and Y in two lanes of 16 bits, moved by half their range: only signed numbers can be compared.
    const __m128i half = _mm_set1_epi16(i16(0x8000));
    const auto at = [&](int i) { return _mm_xor_si128(_mm_loadu_si32(&vertices[i].x), half); };
    __m128i low = at(0), high = low;
    if (primitive != Primitive::Point) {
        low = _mm_min_epi16(low, at(1));
        high = _mm_max_epi16(high, at(1));
    }
    if (primitive == Primitive::Triangle) {
        low = _mm_min_epi16(low, at(2));
        high = _mm_max_epi16(high, at(2));
    }
    const __m128i sides = _mm_xor_si128(_mm_unpacklo_epi32(low, high), half);
    const __m128i offset = _mm_set_epi32(paint.offsetY, paint.offsetX, paint.offsetY, paint.offsetX);
    const __m128i places = _mm_sub_epi32(_mm_unpacklo_epi16(sides, _mm_setzero_si128()), offset);

    // The first pixel at or after each side; for points and lines the nearest one.
    const bool filled = primitive == Primitive::Triangle || primitive == Primitive::Sprite;
    const __m128i rounding = filled ? _mm_set1_epi32(15) : _mm_set_epi32(8 + 16, 8 + 16, 8, 8);
    const __m128i pixels = _mm_srai_epi32(_mm_add_epi32(places, rounding), 4);
    const __m128i scissor = _mm_load_si128(reinterpret_cast<const __m128i*>(&paint.scissor));
    // True where a pixel is inside the left or top side, or beyond the right or bottom one.
    const __m128i inside = _mm_cmpgt_epi32(pixels, scissor);
    const __m128i wanted = _mm_xor_si128(inside, _mm_set_epi32(-1, -1, 0, 0));
    Box box;
    _mm_store_si128(reinterpret_cast<__m128i*>(&box),
                    _mm_or_si128(_mm_and_si128(wanted, pixels), _mm_andnot_si128(wanted, scissor)));
    return box;
}

// The pixels of a primitive in one tile: one run in each row, counted from the tile's first pixel.
struct Rows {
    struct Run {
        i16 left, right;  // right is exclusive; empty when left >= right
    };
    i32 top, bottom;  // bottom is exclusive
    Run run[tileHeight];
};

bool findRows(const Paint& paint, const Shape& shape, const Tile& tile, Rows& rows);  // false: there are none

}  // namespace platform::raster
