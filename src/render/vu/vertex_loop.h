#pragma once

#include "platform/numbers.h"
#include "platform/packets.h"
#include "render/vu/clipper.h"
#include "render/vu/common.h"
#include "render/vu/vectors.h"

// The loops that turn a chunk of vertices into a packet for drawing. Shaders differ in how they colour and
// texture a vertex.
namespace corvanta::vu {

// A vertex before the division by w.
struct Vertex {
    __m128 position;  // times the screen's scale
    __m128 texture;   // s, t, 1
    __m128 colour;    // 0 to 255
    __m128 fog;       // w: the fog value; with 2048 or more the vertex completes no triangle
};

// Transforms positions from the object's space to drawing coordinates.
class Screen {
public:
    // `fromObject` is false for programs that take positions out of the object's space by themselves.
    explicit Screen(const Vu1& unit, bool fromObject = true)
        : matrix(Rows::at(unit.memory + screenMatrix)),
          offset(load(unit.memory[screenOffset])),
          fogScale(unit.memory[screenScale].real[3]) {
        const Rows toScreen = matrix;
        for (int i = 0; fromObject && i < 4; i++) {
            const __m128 row = load(unit.memory[objectMatrix + i]);
            matrix.row[i] = _mm_add_ps(toScreen.turn(row), _mm_mul_ps(spread<3>(row), toScreen.row[3]));
        }
    }

    __m128 transform(__m128 position) const { return matrix.move(position); }
    __m128 turn(__m128 step) const { return matrix.turn(step); }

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

constexpr u32 chunkHeader = 4;                                    // quadwords before the first vertex
constexpr u32 maxChunkVertices = (memorySize - chunkHeader) / 3;  // the memory can't hold more
constexpr u32 packedVertex = 3;                                   // quadwords of a vertex in the packet

// A tag for some vertices of a chunk; the drawing flags are the chunk's.
inline Quadword vertexTag(Quadword tag, u32 vertices) {
    constexpr u64 primitive = 0x03FFC00000000000, threeRegisters = u64(3) << 60, lastOfPacket = 0x8000;
    tag.half[0] = (tag.half[0] & primitive) | threeRegisters | lastOfPacket | vertices;
    return tag;
}

// Draws vertexAt(0) to vertexAt(count - 1), at most maxChunkVertices, with the loop's tags.
template <class VertexAt>
void drawVertices(Vu1& unit, Loop loop, const Screen& screen, u32 count, const VertexAt& vertexAt) {
    if (loop.clips) {
        Vertex vertices[maxChunkVertices];
        for (u32 i = 0; i < count; i++)
            vertices[i] = vertexAt(i);
        drawClipped(unit, screen, unit.memory + loop.tags, vertices, count);
    } else {
        Quadword packet[1 + packedVertex * maxChunkVertices];
        packet[0] = vertexTag(unit.memory[loop.tags], count);
        for (u32 i = 0; i < count; i++)
            screen.project(vertexAt(i), packet + 1 + packedVertex * i);
        unit.kick(packet, 1 + packedVertex * count);
    }
}

// The base of the classes that colour and texture the vertices of a chunk. A vertex begins with position,
// colour and texture coordinates. Derived classes hide the members that they change.
struct PlainShading {
    static constexpr u32 vertexSize = 3;  // quadwords
    static constexpr u32 extraSize = 0;   // quadwords for each vertex that follow after all vertices
    static constexpr bool staysInObject = true;

    PlainShading() = default;
    PlainShading(const Vu1&, const Records&) {}

    // The vertex has the values of `source`; its position is transformed to the screen afterwards.
    void shade(const Quadword* /*source*/, Vertex&) const {}
};

// Takes the chunk in the input buffer through the loop.
template <class Shading>
void runVertexLoop(Vu1& unit, Loop loop) {
    using platform::gif::Tag;
    const Quadword tag = unit.in(0);
    unit.memory[loop.tags] = unit.memory[loop.tags + 1] = tag;
    unit.memory[loop.tags + 1].half[0] += Tag::prim.put(1);  // a strip's triangles become fans

    const Records chunk(unit, chunkHeader, Shading::vertexSize + Shading::extraSize,
                        Tag::loops.of(tag.half[0]));
    const Screen screen(unit, Shading::staysInObject);
    const Shading shading(unit, chunk);
    drawVertices(unit, loop, screen, chunk.count, [&](u32 i) {
        const Quadword* const source = chunk.first + i * Shading::vertexSize;
        const __m128 position = load(source[0]);
        Vertex vertex{position, load(source[2]), loadIntegers(source[1]), position};
        shading.shade(source, vertex);
        vertex.position = screen.transform(vertex.position);
        return vertex;
    });
}

// Takes the chunk through the loop with the shading of the loop's mode.
template <class... Shadings>
void runVertexLoopOfMode(Vu1& unit, Loop loop) {
    static constexpr void (*loops[])(Vu1&, Loop) = {runVertexLoop<Shadings>...};
    loops[loop.mode](unit, loop);
}

}  // namespace corvanta::vu
