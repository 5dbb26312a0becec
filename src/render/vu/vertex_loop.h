#pragma once

#include <emmintrin.h>

#include <algorithm>

#include "platform/numbers.h"
#include "render/vu/clipper.h"
#include "render/vu/common.h"

// The loops that turn a chunk of vertices into a packet for drawing. Shaders differ in how they colour and
// texture a vertex.
namespace corvanta::vu {

template <int lane>
__m128 spread(__m128 v) {
    return _mm_shuffle_ps(v, v, _MM_SHUFFLE(lane, lane, lane, lane));
}

inline __m128 load(const Quadword& q) { return _mm_load_ps(q.real); }
inline __m128 loadIntegers(const Quadword& q) {
    return _mm_cvtepi32_ps(_mm_load_si128(reinterpret_cast<const __m128i*>(&q)));
}
inline void store(Quadword& to, __m128 v) { _mm_store_ps(to.real, v); }
inline void store(Quadword& to, __m128i v) { _mm_store_si128(reinterpret_cast<__m128i*>(&to), v); }

// platform::toFixed4 for four numbers.
inline __m128i toFixed4(__m128 v) {
    v = _mm_mul_ps(v, _mm_set1_ps(16));
    // What is too large comes out as the least number, whose bits are the opposite of the greatest one's.
    const __m128i tooLarge = _mm_castps_si128(_mm_cmpge_ps(v, _mm_set1_ps(0x1p31f)));
    return _mm_xor_si128(_mm_cvttps_epi32(v), tooLarge);
}

// Rows of a matrix that is applied to row vectors.
struct Rows {
    __m128 row[4];

    __m128 turn(__m128 v) const {
        return _mm_add_ps(_mm_add_ps(_mm_mul_ps(spread<0>(v), row[0]), _mm_mul_ps(spread<1>(v), row[1])),
                          _mm_mul_ps(spread<2>(v), row[2]));
    }
    __m128 move(__m128 point) const { return _mm_add_ps(turn(point), row[3]); }
};

// A vertex before the division by w.
struct Vertex {
    __m128 position;  // times the screen's scale
    __m128 texture;   // s, t, 1
    __m128 colour;    // 0 to 255
    __m128 fog;       // w: the fog value; from 2048 on the vertex completes no triangle
};

// From the object to drawing coordinates.
class Screen {
public:
    explicit Screen(const Vu1& unit)
        : offset(load(unit.memory[screenOffset])), fogScale(unit.memory[screenScale].real[3]) {
        Rows toScreen;
        for (int i = 0; i < 4; i++)
            toScreen.row[i] = load(unit.memory[screenMatrix + i]);
        for (int i = 0; i < 4; i++) {
            const __m128 row = load(unit.memory[objectMatrix + i]);
            matrix.row[i] = _mm_add_ps(toScreen.turn(row), _mm_mul_ps(spread<3>(row), toScreen.row[3]));
        }
    }

    __m128 transform(__m128 position) const { return matrix.move(position); }

    // Writes the three quadwords of a vertex: texture coordinates, colour, place.
    void project(const Vertex& vertex, Quadword* to) const {
        const __m128 q =
            _mm_set1_ps(platform::safeDivide(fogScale, _mm_cvtss_f32(spread<3>(vertex.position))));
        const __m128 place = _mm_add_ps(_mm_mul_ps(vertex.position, q), offset);
        const __m128 depthAndFog = _mm_shuffle_ps(place, vertex.fog, _MM_SHUFFLE(3, 3, 2, 2));
        store(to[0], _mm_mul_ps(vertex.texture, q));
        store(to[1], _mm_cvttps_epi32(vertex.colour));
        store(to[2], toFixed4(_mm_shuffle_ps(place, depthAndFog, _MM_SHUFFLE(2, 0, 1, 0))));
    }

private:
    Rows matrix;
    __m128 offset;
    f32 fogScale;
};

constexpr u32 chunkHeader = 4;                              // quadwords before the first vertex
constexpr u32 maxChunkVertices = (1024 - chunkHeader) / 3;  // more than that the memory can't hold
constexpr u32 packedVertex = 3;                             // quadwords of a vertex in the packet

// A tag for some vertices of a chunk; the drawing flags are the chunk's.
inline Quadword vertexTag(Quadword tag, u32 vertices) {
    constexpr u64 primitive = 0x03FFC00000000000, threeRegisters = u64(3) << 60, lastOfPacket = 0x8000;
    tag.half[0] = (tag.half[0] & primitive) | threeRegisters | lastOfPacket | vertices;
    return tag;
}

// Takes the chunk in the input buffer through the loop. Shading is made from the unit; it has
// `vertexSize`, the quadwords of a vertex, and shade(const Quadword* source, Vertex&) for colour and texture.
template <class Shading>
void runVertexLoop(Vu1& unit, bool clips) {
    const Quadword tag = unit.in(0);
    unit.memory[chunkTag] = unit.memory[polygonTag] = tag;
    unit.memory[polygonTag].half[0] += u64(1) << 47;  // a strip's triangles become fans

    const u32 first = std::min(unit.top + chunkHeader, 1024u);
    const u32 count = std::min(tag.word[0] & 0x7FFF, (1024 - first) / Shading::vertexSize);
    const Screen screen(unit);
    const Shading shading(unit);
    const auto shaded = [&, source = unit.memory + first](u32 i) {
        const Quadword* const from = source + i * Shading::vertexSize;
        Vertex vertex;
        vertex.fog = load(from[0]);
        vertex.position = screen.transform(vertex.fog);
        shading.shade(from, vertex);
        return vertex;
    };
    if (clips) {
        Vertex vertices[maxChunkVertices];
        for (u32 i = 0; i < count; i++)
            vertices[i] = shaded(i);
        drawClipped(unit, screen, vertices, count);
    } else {
        Quadword packet[1 + packedVertex * maxChunkVertices];
        packet[0] = vertexTag(tag, count);
        for (u32 i = 0; i < count; i++)
            screen.project(shaded(i), packet + 1 + packedVertex * i);
        unit.kick(packet, 1 + packedVertex * count);
    }
}

}  // namespace corvanta::vu
