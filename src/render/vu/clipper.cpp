#include "render/vu/clipper.h"

#include <algorithm>
#include <iterator>

#include "render/vu/vertex_loop.h"

namespace corvanta::vu {
namespace {

// A triangle with a corner cut off for each plane.
struct Polygon {
    Vertex corners[9];
    int count = 0;

    // Rounding may give more corners than fit. The surplus ones are on an edge and can be left out.
    void add(const Vertex& corner) {
        if (count < int(std::size(corners)))
            corners[count++] = corner;
    }
};

// The volume that can be drawn. In front of the eye w is below 0, and a vertex is inside while x, y and z are
// between w and -w. Planes 0 to 2 are the lower bounds of x, y and z, planes 3 to 5 the upper ones.
class Bounds {
public:
    explicit Bounds(const Vu1& unit) : inverseScale(load(unit.memory[screenScaleInverse])) {}

    // A bit for each plane that the vertex is beyond.
    u32 planesBeyond(const Vertex& v) const {
        const __m128 place = _mm_mul_ps(v.position, inverseScale), w = spread<3>(place);
        const u32 lower = _mm_movemask_ps(_mm_cmplt_ps(place, w)) & 7;
        const u32 upper = _mm_movemask_ps(_mm_cmpgt_ps(place, _mm_sub_ps(_mm_setzero_ps(), w))) & 7;
        return lower | upper << 3;
    }

    // Two vertices are a line, more a polygon.
    Polygon cut(Polygon shape, u32 planes) const {
        for (int plane = 0; plane < 6; plane++)
            if (planes >> plane & 1)
                shape = cutAt(plane, shape);
        return shape;
    }

private:
    // Below 0 beyond the plane.
    f32 distance(int plane, const Vertex& v) const {
        Quadword place;
        store(place, _mm_mul_ps(v.position, inverseScale));
        const f32 along = place.real[plane % 3];
        return (plane < 3 ? along : -along) - place.real[3];
    }

    Polygon cutAt(int plane, const Polygon& shape) const {
        const bool isLine = shape.count == 2;
        Polygon rest;
        for (int i = 0; i < shape.count; i++) {
            const Vertex &from = shape.corners[i], &to = shape.corners[(i + 1) % shape.count];
            const f32 start = distance(plane, from), end = distance(plane, to);
            if (start >= 0)
                rest.add(from);
            if ((start < 0) == (end < 0) || (isLine && i == 1))
                continue;
            // Measured from the inner end, so that triangles which share an edge get the same vertex.
            rest.add(start < 0 ? between(to, from, end / (end - start))
                               : between(from, to, start / (start - end)));
        }
        return rest;
    }

    static Vertex between(const Vertex& a, const Vertex& b, f32 share) {
        const auto mix = [t = _mm_set1_ps(share)](__m128 from, __m128 to) {
            return _mm_add_ps(from, _mm_mul_ps(_mm_sub_ps(to, from), t));
        };
        return {mix(a.position, b.position), mix(a.texture, b.texture), mix(a.colour, b.colour),
                mix(a.fog, b.fog)};
    }

    __m128 inverseScale;
};

// Drawing uses one byte each of colour and fog, so no other bits may take part when vertices are mixed.
Vertex mixable(Vertex v) {
    const auto byte = [](__m128i number) {
        return _mm_cvtepi32_ps(_mm_and_si128(number, _mm_set1_epi32(255)));
    };
    v.colour = byte(_mm_cvttps_epi32(v.colour));
    v.fog = byte(_mm_srli_epi32(toFixed4(v.fog), 4));
    return v;
}

constexpr u32 drawsNothing = 0x8000;  // in w of a vertex's place

// Depth has 24 bits and 4 fractional ones. Where a long edge is cut at the near plane, rounding can leave the
// corner in front of it, and a greater depth would wrap round to the far end.
constexpr i32 greatestDepth = 0xFFFFFFF;

// Vertices of a point, line or triangle. 0 for other kinds, which aren't sent in chunks and are never cut.
u32 verticesNeeded(const Quadword& tag) {
    constexpr u32 needed[8] = {1, 0, 2, 0, 3, 0, 0, 0};
    return needed[tag.half[0] >> 47 & 7];
}

bool isFlat(const Quadword& tag) { return !(tag.half[0] >> 50 & 1); }

}  // namespace

// Primitives that need no clipping are drawn in strips, as without clipping. A strip is interrupted for each
// primitive that is cut, so that all are drawn in their order.
void drawClipped(Vu1& unit, const Screen& screen, const Quadword* tags, const Vertex* vertices, u32 count) {
    const Quadword tag = tags[0];
    const u32 needed = verticesNeeded(tag);
    const Bounds bounds(unit);
    Quadword packet[1 + packedVertex * maxChunkVertices];
    u32 outside[maxChunkVertices], anyOutside = 0, allOutside = ~0u;
    for (u32 i = 0; i < count; i++) {
        outside[i] = bounds.planesBeyond(vertices[i]);
        anyOutside |= outside[i];
        allOutside &= outside[i];
    }
    if (needed && allOutside)
        return;
    for (u32 i = 0; i < count; i++)
        screen.project(vertices[i], packet + 1 + packedVertex * i);

    // The tag overwrites the end of the previous vertex, which has been drawn.
    const auto drawStrip = [&](u32 first, u32 end) {
        if (end - first < needed)
            return;
        Quadword* const start = packet + packedVertex * first;
        *start = vertexTag(tag, end - first);
        unit.kick(start, 1 + packedVertex * (end - first));
    };
    const auto drawCut = [&](const Vertex* corners, u32 planes) {
        Polygon whole;
        for (u32 i = 0; i < needed; i++) {
            whole.add(mixable(corners[i]));
            if (isFlat(tag))
                whole.corners[i].colour = mixable(corners[needed - 1]).colour;
        }
        const Polygon rest = bounds.cut(whole, planes);
        Quadword cut[1 + packedVertex * std::size(rest.corners)];
        cut[0] = vertexTag(tags[needed == 3], u32(rest.count));
        for (int i = 0; i < rest.count; i++) {
            Quadword* const vertex = cut + 1 + packedVertex * i;
            screen.project(rest.corners[i], vertex);
            vertex[2].word[2] = u32(std::clamp(i32(vertex[2].word[2]), 0, greatestDepth));
        }
        if (rest.count)
            unit.kick(cut, 1 + packedVertex * u32(rest.count));
    };

    u32 first = 0;  // first vertex of the strip that isn't drawn yet
    for (u32 i = needed - 1; needed && anyOutside && i < count; i++) {
        u32& flags = packet[packedVertex * (i + 1)].word[3];
        if (flags & drawsNothing)
            continue;
        u32 any = 0, all = ~0u;
        for (u32 k = i + 1 - needed; k <= i; k++) {
            any |= outside[k];
            all &= outside[k];
        }
        if (all) {
            flags |= drawsNothing;
        } else if (any) {
            drawStrip(first, i);
            drawCut(vertices + i + 1 - needed, any);
            first = i + 2 - needed;
        }
    }
    drawStrip(first, count);
}

}  // namespace corvanta::vu
