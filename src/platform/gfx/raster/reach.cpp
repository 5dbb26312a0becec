#include "platform/gfx/raster/reach.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace platform::raster {
namespace {

struct Range {
    f32 low, high;  // in texels
};

// Where the coordinates of one axis lie after they were divided by Q. False: anywhere.
bool findRange(const gs::Vertex* vertices, int count, f32 gs::Vertex::*axis, f32 size, Range& range) {
    for (int i = 0; i < count; i++) {
        const f32 q = vertices[i].q, at = vertices[i].*axis * size / q;
        if (!(std::abs(at) < 1e6f) || std::signbit(q) != std::signbit(vertices[0].q))
            return false;
        range = i == 0 ? Range{at, at} : Range{std::min(range.low, at), std::max(range.high, at)};
    }
    return true;
}

void wrap(u32 mode, i32 size, i32 lowest, i32 highest, i32 low, i32 high, u32& from, u32& to) {
    from = 0;
    to = u32(size - 1);
    switch (mode) {
        case 0:
            if (high - low < size && (low & (size - 1)) <= (high & (size - 1))) {
                from = u32(low & (size - 1));
                to = u32(high & (size - 1));
            }
            return;
        case 1:
        case 2:
            lowest = mode == 1 ? 0 : std::min(lowest, size - 1);
            highest = mode == 1 ? size - 1 : std::min(highest, size - 1);
            from = u32(std::min(std::max(low, lowest), highest));
            to = u32(std::min(std::max(high, lowest), highest));
            return;
        default:  // the bits of `lowest` are kept, those of `highest` set
            from = u32(highest & (size - 1));
            if (low >= 0)
                to = std::min(to, (std::bit_ceil(u32(high) + 1) - 1) & u32(lowest)) | from;
    }
}

}  // namespace

gs::TexelRectangle reachedTexels(const gs::DrawState& state, Primitive primitive,
                                 const gs::Vertex* vertices) {
    const TextureSize size = textureSize(state);
    gs::TexelRectangle all = {0, 0, size.width - 1, size.height - 1};
    const int count = primitive == Primitive::Point ? 1 : primitive == Primitive::Triangle ? 3 : 2;
    Range u, v;
    if (state.prim >> 8 & 1) {
        u = v = {4096, 0};
        for (int i = 0; i < count; i++) {
            u = {std::min(u.low, vertices[i].u / 16.0f), std::max(u.high, vertices[i].u / 16.0f)};
            v = {std::min(v.low, vertices[i].v / 16.0f), std::max(v.high, vertices[i].v / 16.0f)};
        }
    } else if (!findRange(vertices, count, &gs::Vertex::s, f32(size.width), u) ||
               !findRange(vertices, count, &gs::Vertex::t, f32(size.height), v)) {
        return all;
    }
    // Linear filters read neighbours, on smaller levels too.
    const i32 margin = state.context.tex1 >> 2 & 7 ? 4 : 1;
    const u64 clamp = state.context.clamp;
    const auto bits = [&](int first) { return i32(clamp >> first & 1023); };
    wrap(clamp & 3, i32(size.width), bits(4), bits(14), i32(std::floor(u.low)) - margin,
         i32(std::floor(u.high)) + margin, all.x0, all.x1);
    wrap(clamp >> 2 & 3, i32(size.height), bits(24), bits(34), i32(std::floor(v.low)) - margin,
         i32(std::floor(v.high)) + margin, all.y0, all.y1);
    return all;
}

}  // namespace platform::raster
