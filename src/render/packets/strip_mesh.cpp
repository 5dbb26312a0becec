#include "render/packets/strip_mesh.h"

#include <cstring>

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"

namespace corvanta {

namespace {

constinit PacketRoom::Writer stripWriter{"StripMesh"};

// Codes and their data, word by word.
class StripChunk {
public:
    void Put(u32 code) { words[count++] = code; }
    template <class T>
    void Put(u32 code, const T* data, u32 values) {
        Put(code);
        std::memcpy(words + count, data, values * sizeof(T));
        count += values * u32(sizeof(T) / sizeof(u32));
    }
    template <class T>
    void Unpack(u32 address, const std::vector<T>& list, u32 values) {
        Put(vif::unpackV4_32(values, vif::toBuffer | address), list.data(), values);
    }

    void CopyTo(PacketRoom& room) const {
        const u32 quadwords = count / 4 + 1;  // at least one word of padding
        if (Quadword* const place = room.TakeChunk(quadwords))
            std::memcpy(place, words, quadwords * sizeof(Quadword));
    }

private:
    u32 words[4 * VuChunkQwords()] = {};
    u32 count = 0;
};

}  // namespace

StripMesh::StripMesh() : room(stripWriter) {}

void StripMesh::Clear(void* buffer, int quadwords) {
    room.Begin(buffer, quadwords, PacketRoom::Tag::Alone);
    Reset(0, blended);
}

void StripMesh::Reset(int count, bool withBlend) {
    blended = withBlend;
    const auto empty = [count](auto&... lists) { (..., (lists.clear(), lists.reserve(size_t(count)))); };
    empty(positions, blendPositions, normals, blendNormals, texCoords, colours);
}

void StripMesh::SetBoneWeights(int bone1, int bone2, f32 weight1, f32 weight2) {
    if (texCoords.empty() || normals.empty())
        return;
    texCoords.back().word[2] = u32(bone1) * 4;
    texCoords.back().word[3] = u32(bone2) * 4;
    normals.back().w = weight1;
    if (!blendNormals.empty())
        blendNormals.back().w = weight2;
}

bool StripMesh::IsSound() const {
    const size_t n = positions.size();
    const bool hasBlend = blendPositions.size() >= n && blendNormals.size() >= n;
    return normals.size() >= n && texCoords.size() >= n && colours.size() >= n &&
           (blended ? hasBlend && n <= maxBlendedVertices : n <= maxVertices);
}

// In the unit's memory a vertex is position, colour, texture coordinates and normal, starting at quadword 4.
// The pairs of blend position and blend normal follow the last vertex.
void StripMesh::Build(bool withVertices) {
    const u32 n = u32(positions.size());
    if (n == 0)
        return;
    if (!IsSound())
        return room.ReportDroppedChunk();

    constexpr u32 prim = gs::triangleStrip | gs::gouraud | gs::textured | gs::blended;
    const Quadword tag = gif::packedTag(prim, gif::vertexRegisters, n);
    StripChunk chunk;
    chunk.Put(vif::nop);
    chunk.Put(vif::nop);
    chunk.Put(vif::stcycl(4, 4));
    chunk.Put(vif::unpackV4_32(1, vif::toBuffer | vif::unsignedBytes), &tag, 1);
    if (withVertices) {
        chunk.Put(vif::stcycl(4, 1));
        chunk.Put(vif::unpackV4_8(n, vif::toBuffer | vif::unsignedBytes | 5), colours.data(), n);
        chunk.Unpack(4, positions, n);
        chunk.Unpack(7, normals, n);
        if (blended) {
            chunk.Put(vif::stcycl(2, 1));
            chunk.Unpack(4 * n + 4, blendPositions, n);
            chunk.Unpack(4 * n + 5, blendNormals, n);
        }
        chunk.Put(vif::stcycl(4, 1));
        chunk.Unpack(6, texCoords, n);
    }
    chunk.Put(vif::mscnt);
    chunk.CopyTo(room);
}

}  // namespace corvanta
