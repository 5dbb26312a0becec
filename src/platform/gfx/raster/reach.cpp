#include "platform/gfx/raster/reach.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "platform/gs_values.h"

namespace platform::raster {

using namespace gs;

namespace {

// Along one axis, in sixteenths of a texel.
struct Range {
    f32 low, high;
};

struct Corner {
    f32 at[2];  // U and V, in sixteenths of a texel
};

bool findCorner(const DrawState& state, const Vertex& vertex, const TextureSize& size, Corner& corner) {
    if (Prim::byUv.of(state.prim)) {
        corner = {{f32(vertex.u), f32(vertex.v)}};
        return true;
    }
    corner = {{vertex.s / vertex.q * f32(size.width * 16), vertex.t / vertex.q * f32(size.height * 16)}};
    return std::abs(corner.at[0]) < 1e7f && std::abs(corner.at[1]) < 1e7f;
}

// A sprite's coordinates at its first and its last pixel; the corners are places in sixteenths of a pixel.
Range spriteRange(i32 corner0, i32 corner1, f32 at0, f32 at1) {
    if (corner0 > corner1) {
        std::swap(corner0, corner1);
        std::swap(at0, at1);
    }
    const i32 first = (corner0 + 15) & ~15, last = ((corner1 + 15) & ~15) - 16;
    if (first > last)
        return {at0, at0};  // no pixel
    const f32 slope = (at1 - at0) / f32(corner1 - corner0);
    const f32 start = at0 + f32(first - corner0) * slope, end = at0 + f32(last - corner0) * slope;
    return {std::min(start, end), std::max(start, end)};
}

// Applies one axis of CLAMP. A filter reads the texel after `high` too, even when its share is 0.
void wrap(u32 mode, i32 size, i32 lowest, i32 highest, i32 low, i32 high, u32& from, u32& to) {
    const i32 mask = size - 1;
    from = 0;
    to = u32(mask);
    switch (mode) {
        case 0:
            if (high + 1 - low < size && (low & mask) <= ((high + 1) & mask)) {
                from = u32(low & mask);
                to = u32(high & mask);
            }
            return;
        case 1:
        case 2:
            lowest = mode == 1 ? 0 : std::min(lowest, mask);
            highest = mode == 1 ? mask : std::min(highest, mask);
            from = u32(std::min(std::max(low, lowest), highest));
            to = u32(std::min(std::max(high, lowest), highest));
            return;
        default: {  // the bits of `lowest` are kept, those of `highest` set
            const i32 kept = low < 0 ? lowest : i32(std::bit_ceil(u32(high) + 2) - 1) & lowest;
            from = u32(std::min(highest, mask));
            to = u32(std::min(kept | highest, mask));
        }
    }
}

}  // namespace

TexelRectangle reachedTexels(const DrawState& state, Primitive primitive, const Vertex* vertices) {
    const TextureSize size = textureSize(state.context.tex0);
    TexelRectangle all = {0, 0, size.width - 1, size.height - 1};
    if (primitive == Primitive::Line)
        return all;  // its pixels may lie a little outside its ends
    const int count = primitive == Primitive::Point ? 1 : primitive == Primitive::Triangle ? 3 : 2;
    Corner corners[3];
    for (int i = 0; i < count; i++)
        if (!findCorner(state, vertices[i], size, corners[i]) ||
            std::signbit(vertices[i].q) != std::signbit(vertices[0].q))
            return all;

    Range ranges[2];
    f32 slack = 16;  // a margin for perspective and rounding
    if (primitive == Primitive::Sprite) {
        const i32 offsetX = i32(XyOffset::x.of(state.context.xyoffset));
        const i32 offsetY = i32(XyOffset::y.of(state.context.xyoffset));
        ranges[0] =
            spriteRange(vertices[0].x - offsetX, vertices[1].x - offsetX, corners[0].at[0], corners[1].at[0]);
        ranges[1] =
            spriteRange(vertices[0].y - offsetY, vertices[1].y - offsetY, corners[0].at[1], corners[1].at[1]);
        slack = 0.25f;
    } else {
        for (int axis = 0; axis < 2; axis++) {
            ranges[axis] = {corners[0].at[axis], corners[0].at[axis]};
            for (int i = 1; i < count; i++)
                ranges[axis] = {std::min(ranges[axis].low, corners[i].at[axis]),
                                std::max(ranges[axis].high, corners[i].at[axis])};
        }
    }

    const u64 clamp = state.context.clamp, tex1 = state.context.tex1;
    const u32 minify = Tex1::minFilter.of(tex1);
    const bool linear = Tex1::magFilter.of(tex1) || minify == 1 || minify >= 4;
    const auto reach = [&](const Range& range, u32 axis, u32 length, u32& from, u32& to) {
        const i32 first = i32(std::floor(range.low - slack + 0.5f));
        const i32 last = i32(std::floor(range.high + slack + 0.5f));
        wrap(Clamp::mode(axis).of(clamp), i32(length), i32(Clamp::min(axis).of(clamp)),
             i32(Clamp::max(axis).of(clamp)), (linear ? first - 8 : first) >> 4,
             (linear ? last + 7 : last) >> 4, from, to);
    };
    reach(ranges[0], 0, size.width, all.x0, all.x1);
    reach(ranges[1], 1, size.height, all.y0, all.y1);
    return all;
}

}  // namespace platform::raster
