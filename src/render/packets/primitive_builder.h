#pragma once

#include "core/maths/vector.h"
#include "render/packets/packet_buffer.h"
#include "render/packets/packet_room.h"

namespace corvanta {

// Builds a packet of triangles vertex by vertex, for shapes that change in every frame: Begin, vertices, End.
// It suits the shaders' modes without normals, and allocates nothing.
class PrimitiveBuilder {
public:
    enum Kind {
        Triangles,       // every third vertex completes one
        Strips,          // the caller marks where one starts
        PlainTriangles,  // a triangle list of the rasteriser, never clipped
        ShortTriangles,  // as Triangles, in smaller chunks
        ShortStrips,     // as Strips, in smaller chunks
    };

    PrimitiveBuilder();

    // The buffer is aligned to 16 bytes; chunks that don't fit into its quadwords are left out.
    void Begin(void* packet, int quadwords, Kind kind, bool gouraud, bool textured, bool blended,
               bool antialiased = false, bool byUv = false, u32 context = 0);

    // Texture coordinates are (s, t, 1), colours 0 to 255 with 128 for full. A vertex with `startStrip`
    // completes no triangle: set it for the first two vertices of each strip but the first.
    void AddVertex(v4f position, v4f texCoord, v4i colour, bool startStrip);
    // Like AddVertex, but a strip isn't continued in the next chunk if this vertex fills the current one.
    void AddVertexNoCarry(v4f position, v4f texCoord, v4i colour, bool startStrip);

    Quadword* End();  // the end of the packet

private:
    static constexpr u32 maxVertices = 72;  // of a chunk

    struct Vertex {
        v4f position;
        v4i colour;
        v4f texCoord;
    };

    void WriteChunk();

    PacketRoom room;
    u32 prim = 0;
    bool everyThird = false;
    u32 limit = maxVertices;  // of this packet's chunks
    u32 count = 0;
    Vertex vertices[maxVertices];  // of the open chunk
};

// A PrimitiveBuilder for callers whose colours are packed, with red in the low byte.
class PrimStream : private PrimitiveBuilder {
public:
    using PrimitiveBuilder::Begin;
    using PrimitiveBuilder::End;
    using PrimitiveBuilder::Kind;
    using enum PrimitiveBuilder::Kind;

    void AddVertex(v4f position, v4f texCoord, u32 abgr, bool startStrip);
};

// A blended rectangle around the origin that shows a whole texture. The arguments are half of its sides,
// along which s and t grow.
PacketBuffer MakeSquarePacket(v4f halfAlongS, v4f halfAlongT);

}  // namespace corvanta
