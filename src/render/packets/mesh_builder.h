#pragma once

#include <vector>

#include "core/maths/vector.h"

namespace corvanta {

// Where the data of one chunk is in the packet, for owners that change a mesh in place.
struct MeshChunk {
    i32 vertices = 0;
    u32* start = nullptr;  // its first code
    u32* colours = nullptr;
    f32* texCoords = nullptr;
    f32* positions = nullptr;
    f32* normals = nullptr;  // null without normals; sprites have positions only, each after its colour
    bool packed = false;
};

// Turns vertices into a packet that any shader draws: Begin, primitives, End. The packet is built in the
// caller's buffer and called from the frame's chain. Each vertex has a colour and, unless the primitive is
// untextured, a texture coordinate; either all vertices of a primitive have a normal or none has.
class MeshBuilder {
public:
    enum Kind { Point, LineList, LineStrip, TriangleList, TriangleStrip, TriangleFan, Sprite };

    void Begin(void* buffer, int size);  // aligned to 16 bytes; what doesn't fit is left out

    void BeginPrimitive(Kind newKind, bool gouraud, bool textured, bool blended, bool antialiased,
                        int reserve);
    void AddVertex(v4f p) { AddVertexRaw({p.x, p.y, p.z, 1}); }
    void AddVertexXYZ(f32 x, f32 y, f32 z) { AddVertexRaw({x, y, z, 1}); }
    void AddVertexRaw(v4f p);
    void AddTexCoord(f32 s, f32 t) { texCoords.push_back({s, t, 1, 1}); }
    void AddNormal(v4f n) { AddNormalRaw({n.x, n.y, n.z, 1}); }
    void AddNormalXYZ(f32 x, f32 y, f32 z) { AddNormalRaw({x, y, z, 1}); }
    void AddNormalRaw(v4f n) { normals.push_back(n); }
    void AddVertexFlag(bool noKick) { flags.push_back(noKick); }  // for strips that set `flagged`

    // Red is the low byte, alpha the high one; 128 is full intensity, and 1.0 as a float.
    void AddColour(u32 rgba) { AddColourRaw(rgba); }
    void AddColourBytes(int r, int g, int b, int a);
    void AddColourFloats(f32 r, f32 g, f32 b, f32 a);
    void AddColourVector(v4f c) { AddColourFloats(c.x, c.y, c.z, c.w); }
    void AddColourRaw(u32 word) { colours.push_back(word); }

    // The packed layout takes less room and is needed for lists and flagged strips; unpacked data is aligned
    // to whole quadwords. 0 for `maxVertices` means as many as fit into a chunk. Fans are not drawn.
    void EndPrimitive(bool packed, int maxVertices);

    void* End();  // the end of the packet
    int GetSize() const { return int((write - start) * sizeof(u32)); }
    const std::vector<MeshChunk>& GetChunks() const { return chunks; }

    // Each vertex says whether it completes a triangle or line. Lists set this by themselves; an owner sets
    // it before BeginPrimitive to draw several strips as one. It stays set.
    bool flagged = false;

private:
    void writeChunk(size_t first, u32 count);
    void writeVertices(size_t first, u32 count, MeshChunk& chunk);
    void writeSprites(size_t first, u32 count, MeshChunk& chunk);
    f32* putVectors(u32 code, const v4f* vectors, u32 count, int components);
    void put(u32 word);
    void alignData();  // in the unpacked layout, makes the next code's data begin a quadword

    Kind kind = Point;
    bool packedLayout = false;  // of the primitive being written
    u64 prim = 0;               // the primitive's drawing register
    u32* start = nullptr;
    u32* write = nullptr;
    u32* end = nullptr;
    bool full = false;      // the current chunk doesn't fit
    bool reported = false;  // that a chunk didn't fit
    std::vector<MeshChunk> chunks;
    std::vector<v4f> positions, texCoords, normals;
    std::vector<u32> colours;
    std::vector<bool> flags;  // true: completes nothing
};

}  // namespace corvanta
