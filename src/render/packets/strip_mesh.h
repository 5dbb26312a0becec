#pragma once

#include <vector>

#include "core/maths/vector.h"
#include "render/packets/packet_room.h"

namespace corvanta {

// Builds a packet of triangle strips that follow bones, for the skin shader. The order is Clear; for each
// chunk Reset, its vertices and Build; End. For a vertex, add its position, blend position, normal, blend
// normal, colour and texture coordinates, then call SetBoneWeights. The blend values belong to its second
// bone.
class StripMesh {
public:
    static constexpr int maxBlendedVertices = 36, maxVertices = 54;  // of a chunk

    StripMesh();

    void Clear(void* buffer, int quadwords);  // aligned to 16 bytes; chunks that don't fit are left out
    void Reset(int count, bool withBlend);    // the shader's modes for skins need the blend

    // w is vu::completesNothing for the first two vertices of each further strip, else 0.
    void AddPosition(v4f p) { positions.push_back(p); }
    void AddBlendPosition(v4f p) { blendPositions.push_back(p); }
    void AddVertexNormal(v4f n) { normals.push_back(n); }
    void AddBlendNormal(v4f n) { blendNormals.push_back(n); }
    void AddPackedColour(u32 abgr) { colours.push_back(abgr); }
    void AddUV(f32 s, f32 t) { texCoords.push_back({.real = {s, t, 1, 1}}); }
    // Bones are numbered in the order in which their matrices are sent.
    void SetBoneWeights(int bone1, int bone2, f32 weight1, f32 weight2);

    void Build(bool withVertices = true);   // a chunk that is too long, or lacks values, is left out
    Quadword* End() { return room.End(); }  // the end of the packet

private:
    bool IsSound() const;

    PacketRoom room;
    bool blended = true;
    std::vector<v4f> positions, blendPositions;
    std::vector<v4f> normals, blendNormals;  // w: the bone's weight
    std::vector<Quadword> texCoords;         // z and w: the offsets of the bones' matrices
    std::vector<u32> colours;
};

}  // namespace corvanta
