#include "platform/gfx/raster/shape.h"

#include <emmintrin.h>

#include <algorithm>
#include <cstdlib>

namespace platform::raster {
namespace {

// The first pixel at or after a place, and the nearest one.
constexpr i32 pixelFrom(i32 sixteenths) { return (sixteenths + 15) >> 4; }
constexpr i32 nearestPixel(i32 sixteenths) { return (sixteenths + 8) >> 4; }

constexpr i64 floorDivide(i64 a, i64 b) { return a / b - (a % b != 0 && (a < 0) != (b < 0)); }

// A part of a tile, and the rows of a primitive in it.
struct RowWriter {
    const Box& part;
    i32 tileX, tileY;
    Rows& rows;
    bool any = false;

    bool limit(i32 top, i32 bottom) {
        rows.top = std::max(top, part.top) - tileY;
        rows.bottom = std::min(bottom, part.bottom) - tileY;
        return rows.top < rows.bottom;
    }
    void set(i32 row, i32 left, i32 right) {
        left = std::max(left, part.left) - tileX;
        right = std::min(right, part.right) - tileX;
        rows.run[row] = {i16(left), i16(right)};
        any |= left < right;
    }
};

// The left and the right side of a triangle. A row meets a side at a multiple of 1 / (16 x height in
// sixteenths), more than 2^-22 pixels from any pixel that it doesn't hit exactly; the error of double
// precision is far smaller. So the rounding below finds the same pixel as exact arithmetic does, and
// neighbours share no pixel.
class Sides {
public:
    Sides(Point a, Point b, Point c, Point d)  // from a to b, from c to d
        : x(_mm_set_pd(c.x, a.x) * sixteenth),
          y(_mm_set_pd(c.y, a.y) * sixteenth),
          slope(_mm_set_pd(d.x - c.x, b.x - a.x) / _mm_set_pd(d.y - c.y, b.y - a.y)) {}

    void write(i32 top, i32 bottom, RowWriter& out) const {
        constexpr i32 lift = 8192;  // makes the numbers positive, which truncation rounds down
        const __m128i left = _mm_set1_epi32(out.part.left - out.tileX),
                      right = _mm_set1_epi32(out.part.right - out.tileX);
        const __m128i back = _mm_set1_epi32(lift + out.tileX);
        const __m128d start = x + _mm_set1_pd(lift + 1 - 0x1p-22);
        __m128i any = _mm_setzero_si128();
        for (i32 row = top; row < bottom; row++) {
            const __m128d at = start + (_mm_set1_pd(out.tileY + row) - y) * slope;
            const __m128i both = _mm_sub_epi32(_mm_cvttpd_epi32(at), back);
            const __m128i pixels = _mm_packs_epi32(both, both);
            const __m128i from = _mm_max_epi16(pixels, _mm_packs_epi32(left, left));
            const __m128i to = _mm_min_epi16(pixels, _mm_packs_epi32(right, right));
            const __m128i run = _mm_or_si128(_mm_and_si128(from, _mm_set1_epi32(0xFFFF)),
                                             _mm_andnot_si128(_mm_set1_epi32(0xFFFF), to));
            any = _mm_or_si128(any, _mm_cmpgt_epi16(_mm_srli_epi32(to, 16), from));
            _mm_storeu_si32(&out.rows.run[row], run);
        }
        out.any |= _mm_cvtsi128_si32(any) & 1;
    }

private:
    static constexpr __m128d sixteenth = {1.0 / 16, 1.0 / 16};
    __m128d x, y, slope;
};

bool triangleRows(Point a, Point b, Point c, RowWriter& out) {
    if (b.y < a.y)
        std::swap(a, b);
    if (c.y < a.y)
        std::swap(a, c);
    if (c.y < b.y)
        std::swap(b, c);
    if (!out.limit(pixelFrom(a.y), pixelFrom(c.y)))
        return false;
    const i64 side = i64(b.x - a.x) * (c.y - a.y) - i64(c.x - a.x) * (b.y - a.y);
    if (side == 0)
        return false;
    const i32 top = out.rows.top, bottom = out.rows.bottom;
    const i32 middle = std::clamp(pixelFrom(b.y) - out.tileY, top, bottom);
    if (top < middle)
        (side > 0 ? Sides(a, c, a, b) : Sides(a, b, a, c)).write(top, middle, out);
    if (middle < bottom)
        (side > 0 ? Sides(a, c, b, c) : Sides(b, c, a, c)).write(middle, bottom, out);
    return out.any;
}

bool lineRows(Point a, Point b, RowWriter& out) {
    const i32 dx = b.x - a.x, dy = b.y - a.y;
    const bool flat = std::abs(dx) >= std::abs(dy);
    const i32 from = nearestPixel(flat ? a.x : a.y), to = nearestPixel(flat ? b.x : b.y);
    // The first pixel is drawn, the last isn't.
    const i32 first = from < to ? from : to + 1, end = from < to ? to : from + 1;
    if (from == to)
        return false;
    if (!flat) {
        if (!out.limit(first, end))
            return false;
        for (i32 y = out.rows.top + out.tileY; y < out.rows.bottom + out.tileY; y++) {
            const i32 x = i32(floorDivide(i64(16 * y - a.y) * dx + i64(a.x + 8) * dy, 16 * i64(dy)));
            out.set(y - out.tileY, x, x + 1);
        }
        return out.any;
    }
    Rows& rows = out.rows;
    rows.top = tileHeight;
    rows.bottom = 0;
    for (i32 x = std::max(first, out.part.left); x < std::min(end, out.part.right); x++) {
        const i32 y = i32(floorDivide(i64(16 * x - a.x) * dy + i64(a.y + 8) * dx, 16 * i64(dx)));
        if (y < out.part.top || y >= out.part.bottom)
            continue;
        const i32 row = y - out.tileY, column = x - out.tileX;
        if (row < rows.top || row >= rows.bottom)
            rows.run[row].left = i16(column);
        rows.run[row].right = i16(column + 1);
        rows.top = std::min(rows.top, row);
        rows.bottom = std::max(rows.bottom, row + 1);
    }
    return rows.top < rows.bottom;
}

}  // namespace

bool findRows(const Paint& paint, const Shape& shape, const Tile& tile, Rows& rows) {
    const Box& all = paint.scissor;
    const Box part = {std::max(all.left, tile.x), std::max(all.top, tile.y),
                      std::min(all.right, tile.x + tileWidth), std::min(all.bottom, tile.y + tileHeight)};
    RowWriter out{part, tile.x, tile.y, rows};
    if (shape.primitive == Primitive::Triangle)
        return triangleRows(place(paint, shape[0]), place(paint, shape[1]), place(paint, shape[2]), out);
    if (shape.primitive == Primitive::Line)
        return lineRows(place(paint, shape[0]), place(paint, shape[1]), out);
    const Box box = bounds(paint, shape.primitive, shape.corners);
    if (!out.limit(box.top, box.bottom))
        return false;
    for (i32 row = rows.top; row < rows.bottom; row++)
        out.set(row, box.left, box.right);
    return out.any;
}

}  // namespace platform::raster
