#include "platform/gfx/raster/values.h"

#include "platform/numbers.h"

namespace platform::raster {
namespace {

__m128 colourOf(const gs::Vertex& v) {
    const __m128i zero = _mm_setzero_si128();
    const __m128i channels = _mm_unpacklo_epi16(_mm_unpacklo_epi8(_mm_loadu_si32(&v.r), zero), zero);
    return _mm_cvtepi32_ps(channels) + _mm_set1_ps(nudge);
}

// S and T or U and V in sixteenths of a texel, Q, fog.
__m128 textureOf(const Paint& paint, const gs::Vertex& v) {
    return paint.texelCoordinates ? _mm_set_ps(v.fog + nudge, v.q, v.v, v.u)
                                  : _mm_set_ps(v.fog + nudge, v.q, v.t * paint.height, v.s * paint.width);
}

// Values that stay the same: those of the first vertex, but the last one's colour without Gouraud shading.
Values levelValues(const Paint& paint, const gs::Vertex& first, const gs::Vertex& last) {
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

// Barycentric steps: the shares of the differences from a triangle's first corner to its second and third
// that a step of one pixel to the right, or down, adds. The triangle must have an area.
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

// A line's values change along its longer axis.
struct LineAxis {
    bool flat;
    i32 length;  // sixteenths of a pixel, signed

    explicit LineAxis(const Shape& line) {
        const i32 dx = line[1].x - line[0].x, dy = line[1].y - line[0].y;
        flat = std::abs(dx) >= std::abs(dy);
        length = flat ? dx : dy;
    }
};

Values lineValues(const Paint& paint, const Shape& v) {
    Values values = levelValues(paint, v[0], v[1]);
    const auto [flat, length] = LineAxis(v);
    const f32 scale = 16.0f / f32(length);
    (flat ? values.colourRight : values.colourDown) = (colourOf(v[1]) - values.colour) * scale;
    (flat ? values.textureRight : values.textureDown) = (textureOf(paint, v[1]) - values.texture) * scale;
    return values;
}

DepthPlane lineDepth(const Paint& paint, const Shape& v) {
    const auto [flat, length] = LineAxis(v);
    const f64 step = (f64(v[1].z) - v[0].z) * 16 / length;
    return {place(paint, v[0]), v[0].z, flat ? step : 0, flat ? 0 : step};
}

Values spriteValues(const Paint& paint, const Shape& v) {
    gs::Vertex corner[2] = {v[0], v[1]};
    for (gs::Vertex& c : corner) {
        c.s = safeDivide(c.s, c.q);
        c.t = safeDivide(c.t, c.q);
    }
    Values values = levelValues(paint, corner[0], corner[1]);
    const __m128 start = values.texture, end = textureOf(paint, corner[1]);
    const __m128 step = (end - start) * 16.0f / _mm_set_ps(1, 1, f32(v[1].y - v[0].y), f32(v[1].x - v[0].x));
    values.textureRight = _mm_set_ps(0, 0, 0, step[0]);
    values.textureDown = _mm_set_ps(0, 0, step[1], 0);
    values.texture = _mm_shuffle_ps(start, end, _MM_SHUFFLE(3, 2, 1, 0));
    values.colour = colourOf(v[1]);
    values.perspective = false;
    return values;
}

}  // namespace

Values valuesOf(const Paint& paint, const Shape& shape) {
    switch (shape.primitive) {
        case Primitive::Point:
            return levelValues(paint, shape[0], shape[0]);
        case Primitive::Line:
            return lineValues(paint, shape);
        case Primitive::Triangle:
            return TriangleSlopes(paint, shape).values(paint);
        default:
            return spriteValues(paint, shape);
    }
}

DepthPlane depthOf(const Paint& paint, const Shape& shape) {
    switch (shape.primitive) {
        case Primitive::Point:
            return DepthPlane(shape[0].z);
        case Primitive::Line:
            return lineDepth(paint, shape);
        case Primitive::Triangle:
            return TriangleSlopes(paint, shape).depth();
        default:
            return DepthPlane(shape[1].z);
    }
}

}  // namespace platform::raster
