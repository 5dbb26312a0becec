#include "render/vu/clipper.h"

#include <utility>

#include "render/vu/vertex_loop.h"

namespace corvanta::vu {
namespace {

// Six planes bound what can be drawn: bits 0 to 2 stand for the lower ones of x, y and z, bits 3 to 5 for
// the upper ones. In front of the eye w is below 0, and a vertex is inside while x, y and z lie between w
// and -w.
constexpr int planeCount = 6;

u32 planesBeyond(__m128 place) {
    const __m128 w = spread<3>(place), upper = _mm_sub_ps(_mm_setzero_ps(), w);
    return (_mm_movemask_ps(_mm_cmplt_ps(place, w)) & 7) | (_mm_movemask_ps(_mm_cmpgt_ps(place, upper)) & 7)
                                                               << 3;
}

// A triangle with a corner cut off for each plane.
struct Polygon {
    Vertex corners[3 + planeCount];
    int count = 0;

    void add(const Vertex& corner) { corners[count++] = corner; }
};

class Clipper {
public:
    Clipper(const Vu1& unit) : inverseScale(load(unit.memory[screenScaleInverse])) {}

    u32 outside(const Vertex& v) const { return planesBeyond(_mm_mul_ps(v.position, inverseScale)); }

    // Two vertices stay one line, others a polygon. False: nothing is left.
    bool cut(Polygon& shape, u32 planes) const {
        for (int plane = 0; plane < planeCount; plane++)
            if (planes >> plane & 1)
                shape = cutAt(shape, plane);
        return shape.count > 0;
    }

private:
    // Above 0 inside.
    f32 distance(const Vertex& v, int plane) const {
        Quadword place;
        store(place, _mm_mul_ps(v.position, inverseScale));
        const f32 along = place.real[plane % 3];
        return plane < 3 ? along - place.real[3] : -along - place.real[3];
    }

    Polygon cutAt(const Polygon& shape, int plane) const {
        Polygon rest;
        const int edges = shape.count == 2 ? 1 : shape.count;
        for (int i = 0; i < edges; i++) {
            const Vertex &from = shape.corners[i], &to = shape.corners[(i + 1) % shape.count];
            const f32 start = distance(from, plane), end = distance(to, plane);
            if (start >= 0)
                rest.add(from);
            // Always seen from the inner end: triangles that share an edge get the same vertex.
            if (start >= 0 && end < 0)
                rest.add(between(from, to, start / (start - end)));
            else if (start < 0 && end >= 0)
                rest.add(between(to, from, end / (end - start)));
            if (shape.count == 2 && end >= 0)
                rest.add(to);
        }
        return rest;
    }

    static Vertex between(const Vertex& a, const Vertex& b, f32 share) {
        const auto mix = [t = _mm_set1_ps(share)](__m128 from, __m128 to) {
            return _mm_add_ps(from, _mm_mul_ps(_mm_sub_ps(to, from), t));
        };
        return {mix(a.position, b.position), mix(a.texture, b.texture),
                _mm_cvttps_epi32(mix(_mm_cvtepi32_ps(a.colour), _mm_cvtepi32_ps(b.colour))),
                mix(a.fog, b.fog)};
    }

    __m128 inverseScale;
};

// Colour and fog as drawing sees them: between two vertices only these bits can be mixed.
Vertex plain(Vertex v) {
    const __m128i byte = _mm_set1_epi32(255);
    v.colour = _mm_and_si128(v.colour, byte);
    v.fog = _mm_cvtepi32_ps(_mm_and_si128(_mm_srli_epi32(toFixed4(v.fog), 4), byte));
    return v;
}

constexpr u32 drawsNothing = 0x8000;  // in w of a vertex's place

// Vertices that a primitive of a chunk takes; 0: the kind isn't used in chunks.
u32 verticesNeeded(const Quadword& tag) {
    constexpr u32 needed[8] = {1, 0, 2, 0, 3, 0, 0, 0};
    return needed[tag.half[0] >> 47 & 7];
}

bool isFlat(const Quadword& tag) { return !(tag.half[0] >> 50 & 1); }

}  // namespace

// What needs no clipping is drawn in strips, as without clipping. A strip is interrupted for each primitive
// that is cut, so that all are drawn in their order.
void drawClipped(Vu1& unit, const Screen& screen, const Vertex* vertices, u32 count) {
    const Quadword tag = unit.memory[chunkTag];
    const u32 needed = verticesNeeded(tag);
    const Clipper clipper(unit);
    Quadword packet[1 + packedVertex * maxChunkVertices];
    u32 outside[maxChunkVertices];
    for (u32 i = 0; i < count; i++) {
        screen.project(vertices[i], packet + 1 + packedVertex * i);
        outside[i] = clipper.outside(vertices[i]);
    }

    // The tag takes the place of the end of the vertex before, which has been drawn.
    const auto drawStrip = [&](u32 first, u32 end) {
        Quadword* const start = packet + packedVertex * first;
        *start = vertexTag(tag, end - first);
        unit.kick(start, 1 + packedVertex * (end - first));
    };
    const auto drawCut = [&](const Vertex* corners, u32 planes) {
        Polygon shape;
        for (u32 i = 0; i < needed; i++) {
            shape.add(plain(corners[i]));
            if (isFlat(tag))
                shape.corners[i].colour = plain(corners[needed - 1]).colour;
        }
        if (!clipper.cut(shape, planes))
            return;
        Quadword cut[1 + packedVertex * std::size(shape.corners)];
        cut[0] = vertexTag(unit.memory[needed == 3 ? polygonTag : chunkTag], u32(shape.count));
        for (int i = 0; i < shape.count; i++)
            screen.project(shape.corners[i], cut + 1 + packedVertex * i);
        unit.kick(cut, 1 + packedVertex * u32(shape.count));
    };

    u32 first = 0;  // of the strip that isn't drawn yet
    for (u32 i = needed - 1; needed && i < count; i++) {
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
            if (i - first >= needed)
                drawStrip(first, i);
            drawCut(vertices + i + 1 - needed, any);
            first = i + 2 - needed;
        }
    }
    drawStrip(first, count);
}

}  // namespace corvanta::vu
