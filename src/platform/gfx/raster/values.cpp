#include "platform/gfx/raster/values.h"

#include "platform/numbers.h"

namespace platform::raster {
namespace {

// A line's values change along its longer axis.
struct LineAxis {
    bool flat;
    i32 length;  // sixteenths of a pixel, with their sign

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
