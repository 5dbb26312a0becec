#include "platform/gfx/raster/shape.h"

#include <emmintrin.h>

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"

namespace platform::raster {
namespace {

struct Point {
    i32 x, y;  // sixteenths of a pixel
};

Point place(const Paint& paint, const gs::Vertex& v) { return {v.x - paint.offsetX, v.y - paint.offsetY}; }

// The first pixel at or behind a place, and the nearest one.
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

// 32 bits of fraction modulo 2^64: a depth that leaves the range on the way to a pixel comes back there.
u64 fixedDepth(f64 value) {
    if (std::abs(value) >= 0x1p31)
        value -= 0x1p32 * std::floor(value * 0x1p-32 + 0.5);
    return u64(i64(value * 0x1p32));
}

// Keeps evenly changing bytes from falling below a whole number that they should meet.
constexpr f32 nudge = 1.0f / 1024;

using Four = __m128;

Four colourOf(const gs::Vertex& v) { return _mm_set_ps(v.a, v.b, v.g, v.r) + _mm_set1_ps(nudge); }

// S and T or U and V in sixteenths of a texel, Q, fog.
Four textureOf(const Paint& paint, const gs::Vertex& v) {
    return paint.texelCoordinates ? _mm_set_ps(v.fog + nudge, v.q, v.v, v.u)
                                  : _mm_set_ps(v.fog + nudge, v.q, v.t * paint.height, v.s * paint.width);
}

// Sets the start at vertex a, and no change.
void startAt(const Paint& paint, const gs::Vertex& a, const gs::Vertex& last, Values& values) {
    const Point p = place(paint, a);
    values.x0 = f32(p.x) / 16;
    values.y0 = f32(p.y) / 16;
    values.colour = colourOf(paint.gouraud ? a : last);
    values.texture = textureOf(paint, a);
    values.colourRight = values.colourDown = values.textureRight = values.textureDown = _mm_setzero_ps();
    values.depth = (u64(a.z) << 32) + 0x80000000;
    values.depthRight = values.depthDown = 0;
    values.perspective = paint.textured && !paint.texelCoordinates;
}

void setDepthSteps(Point at, f64 right, f64 down, Values& values) {
    values.depthRight = fixedDepth(right);
    values.depthDown = fixedDepth(down);
    values.depth -= fixedDepth(((at.x & 15) * right + (at.y & 15) * down) / 16);
    values.depth -= u64(i64(at.x >> 4)) * values.depthRight + u64(i64(at.y >> 4)) * values.depthDown;
}

void triangleValues(const Paint& paint, Corners& v, Values& values) {
    startAt(paint, *v[0], *v[2], values);
    const Point a = place(paint, *v[0]), b = place(paint, *v[1]), c = place(paint, *v[2]);
    const f64 scale = 16.0 / f64(i64(b.x - a.x) * (c.y - a.y) - i64(c.x - a.x) * (b.y - a.y));
    // How much of the differences to b and to c one pixel to the right and one down bring.
    const f64 rightB = (c.y - a.y) * scale, rightC = (a.y - b.y) * scale;
    const f64 downB = (a.x - c.x) * scale, downC = (b.x - a.x) * scale;
    const Four right[2] = {_mm_set1_ps(f32(rightB)), _mm_set1_ps(f32(rightC))};
    const Four down[2] = {_mm_set1_ps(f32(downB)), _mm_set1_ps(f32(downC))};
    if (paint.gouraud) {
        const Four toB = colourOf(*v[1]) - values.colour, toC = colourOf(*v[2]) - values.colour;
        values.colourRight = toB * right[0] + toC * right[1];
        values.colourDown = toB * down[0] + toC * down[1];
    }
    if (paint.textured || paint.fogged) {
        const Four toB = textureOf(paint, *v[1]) - values.texture,
                   toC = textureOf(paint, *v[2]) - values.texture;
        values.textureRight = toB * right[0] + toC * right[1];
        values.textureDown = toB * down[0] + toC * down[1];
    }
    if (!paint.usesDepth())
        return;
    const f64 depthB = f64(v[1]->z) - v[0]->z, depthC = f64(v[2]->z) - v[0]->z;
    setDepthSteps(a, depthB * rightB + depthC * rightC, depthB * downB + depthC * downC, values);
}

void lineValues(const Paint& paint, Corners& v, Values& values) {
    startAt(paint, *v[0], *v[1], values);
    const Point a = place(paint, *v[0]), b = place(paint, *v[1]);
    const i32 dx = b.x - a.x, dy = b.y - a.y;
    const bool flat = std::abs(dx) >= std::abs(dy);
    const Four scale = _mm_set1_ps(16.0f / f32(flat ? dx : dy));
    (flat ? values.colourRight : values.colourDown) = (colourOf(*v[1]) - values.colour) * scale;
    (flat ? values.textureRight : values.textureDown) = (textureOf(paint, *v[1]) - values.texture) * scale;
    const f64 depth = (f64(v[1]->z) - v[0]->z) * 16 / (flat ? dx : dy);
    setDepthSteps(a, flat ? depth : 0, flat ? 0 : depth, values);
}

void spriteValues(const Paint& paint, Corners& v, Values& values) {
    gs::Vertex corner[2] = {*v[0], *v[1]};
    for (gs::Vertex& c : corner) {
        c.s = safeDivide(c.s, c.q);
        c.t = safeDivide(c.t, c.q);
    }
    startAt(paint, corner[0], corner[1], values);
    const Point a = place(paint, *v[0]), b = place(paint, *v[1]);
    const Four start = values.texture, end = textureOf(paint, corner[1]);
    const Four step = (end - start) * _mm_set1_ps(16) / _mm_set_ps(1, 1, f32(b.y - a.y), f32(b.x - a.x));
    values.textureRight = _mm_set_ps(0, 0, 0, step[0]);
    values.textureDown = _mm_set_ps(0, 0, step[1], 0);
    values.texture = _mm_shuffle_ps(start, end, _MM_SHUFFLE(3, 2, 1, 0));
    values.colour = colourOf(*v[1]);
    values.depth = (u64(v[1]->z) << 32) + 0x80000000;
    values.perspective = false;
}

}  // namespace

Box bounds(const Paint& paint, Primitive primitive, const gs::Vertex* vertices) {
    // X and Y in two lanes of 16 bits, moved by half their range: only signed ones can be compared.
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

    // As pixelFrom and nearestPixel.
    const bool filled = primitive == Primitive::Triangle || primitive == Primitive::Sprite;
    const __m128i rounding = filled ? _mm_set1_epi32(15) : _mm_set_epi32(8 + 16, 8 + 16, 8, 8);
    const __m128i pixels = _mm_srai_epi32(_mm_add_epi32(places, rounding), 4);
    const __m128i scissor = _mm_load_si128(reinterpret_cast<const __m128i*>(&paint.scissor));
    const __m128i inside = _mm_cmpgt_epi32(pixels, scissor);  // of its left and upper side, beyond the others
    const __m128i wanted = _mm_xor_si128(inside, _mm_set_epi32(-1, -1, 0, 0));
    Box box;
    _mm_store_si128(reinterpret_cast<__m128i*>(&box),
                    _mm_or_si128(_mm_and_si128(wanted, pixels), _mm_andnot_si128(wanted, scissor)));
    return box;
}

bool findRows(const Paint& paint, Primitive primitive, Corners& vertices, const Box& part, i32 tileX,
              i32 tileY, Rows& rows) {
    RowWriter out{part, tileX, tileY, rows};
    if (primitive == Primitive::Triangle)
        return triangleRows(place(paint, *vertices[0]), place(paint, *vertices[1]),
                            place(paint, *vertices[2]), out);
    if (primitive == Primitive::Line)
        return lineRows(place(paint, *vertices[0]), place(paint, *vertices[1]), out);
    const gs::Vertex both[2] = {*vertices[0], *vertices[1]};
    const Box box = bounds(paint, primitive, both);
    if (!out.limit(box.top, box.bottom))
        return false;
    for (i32 row = rows.top; row < rows.bottom; row++)
        out.set(row, box.left, box.right);
    return out.any;
}

void findValues(const Paint& paint, Primitive primitive, Corners& vertices, Values& values) {
    switch (primitive) {
        case Primitive::Point:
            startAt(paint, *vertices[0], *vertices[0], values);
            break;
        case Primitive::Line:
            lineValues(paint, vertices, values);
            break;
        case Primitive::Triangle:
            triangleValues(paint, vertices, values);
            break;
        case Primitive::Sprite:
            spriteValues(paint, vertices, values);
            break;
    }
}

}  // namespace platform::raster
