#include "render/packets/mesh_builder.h"

#include <algorithm>
#include <bit>
#include <cassert>
#include <cstdio>

#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"

namespace corvanta {

namespace {

constexpr int maxPacketBytes = 0x100000;  // what the packet's tag can count

const f32 noKick = std::bit_cast<f32>(0x45400001);  // a little over 3072: the vertex completes nothing

// Masks of two bits for each component: from the data, from the row or from the column register, where
// shaders keep 1.
constexpr u32 twoFromData = 0x90909090, threeFromData = 0x80808080;

constexpr gif::RegisterList spriteRegisters{0x43431, 5};  // RGBAQ, twice UV and XYZF2

}  // namespace

void MeshBuilder::Begin(void* buffer, int size) {
    assert(size >= int(sizeof(Quadword)));
    start = write = static_cast<u32*>(buffer);
    end = start + std::min(size, maxPacketBytes) / sizeof(Quadword) * 4;
    full = reported = false;
    chunks.clear();
    put(0);  // the tag's first half; its second half holds the first codes of the first chunk
    put(0);
}

void MeshBuilder::BeginPrimitive(Kind newKind, bool gouraud, bool textured, bool blended, bool antialiased,
                                 int reserve) {
    kind = newKind;
    flagged |= kind == TriangleList || kind == LineList;
    const u32 type = kind == TriangleList ? TriangleStrip : kind == LineList ? LineStrip : kind;
    prim = gs::prim(type, gouraud, textured, false, blended, antialiased, kind == Sprite, 0);

    const auto empty = [reserve](auto&... lists) { (..., (lists.clear(), lists.reserve(reserve))); };
    empty(positions, texCoords, colours, normals, flags);
}

void MeshBuilder::AddVertexRaw(v4f p) {
    positions.push_back(p);
    if (kind == TriangleList)
        flags.push_back(positions.size() % 3 != 0);
    else if (kind == LineList)
        flags.push_back(positions.size() % 2 != 0);
}

void MeshBuilder::AddColourBytes(int r, int g, int b, int a) {
    AddColourRaw((r & 0xFF) | (g & 0xFF) << 8 | (b & 0xFF) << 16 | u32(a & 0xFF) << 24);
}

void MeshBuilder::AddColourFloats(f32 r, f32 g, f32 b, f32 a) {
    using platform::truncToInt;
    AddColourBytes(truncToInt(r * 128), truncToInt(g * 128), truncToInt(b * 128), truncToInt(a * 128));
}

void MeshBuilder::EndPrimitive(bool packed, int maxVertices) {
    if (kind == TriangleFan)
        return;
    const size_t total = positions.size();
    packedLayout = packed;
    texCoords.resize(std::max(texCoords.size(), total));  // an untextured primitive may have none
    flags.resize(std::max(flags.size(), total));
    assert(colours.size() >= total && (normals.empty() || normals.size() >= total));
    if (packed && flagged && kind != Sprite)
        for (size_t i = 0; i < total; i++)
            positions[i].w = flags[i] ? noKick : 0;

    const int most = (int(VuChunkQwords()) - 4) / (normals.empty() ? 3 : 4);
    const int least = kind == LineStrip ? 2 : 3;
    const size_t limit = maxVertices ? std::clamp(maxVertices, least, most) : most;
    const size_t size = kind == TriangleList ? limit / 3 * 3 : kind == LineList ? limit / 3 * 2 : limit;
    const size_t repeated = kind == TriangleStrip ? 2 : kind == LineStrip ? 1 : 0;  // by the next chunk

    size_t first = 0;
    for (; total - first > size; first += size - repeated)
        writeChunk(first, u32(size));
    if (total > 0)
        writeChunk(first, u32(total - first));
}

void MeshBuilder::writeChunk(size_t first, u32 count) {
    MeshChunk chunk;
    chunk.vertices = i32(count);
    chunk.start = write;
    chunk.packed = packedLayout;

    const Quadword tag =
        gif::packedTag(u32(prim), kind == Sprite ? spriteRegisters : gif::vertexRegisters, count);
    put(vif::stcycl(4, 4));
    put(vif::unpackV4_32(1, vif::toBuffer | vif::unsignedBytes));
    for (const u32 word : tag.word)
        put(word);

    if (kind == Sprite)
        writeSprites(first, count, chunk);
    else
        writeVertices(first, count, chunk);
    put(vif::mscnt);

    if (!full) {
        chunks.push_back(chunk);
        return;
    }
    if (!reported)
        std::printf("MeshBuilder: a mesh needs more than %d bytes, some of it is missing\n",
                    int((end - start) * sizeof(u32)));
    reported = true;
    full = false;
    write = chunk.start;
}

// The parts of a vertex follow each other in the unit's memory: position, colour, texture coordinate and
// normal.
void MeshBuilder::writeVertices(size_t first, u32 count, MeshChunk& chunk) {
    put(vif::stcycl(normals.empty() ? 3 : 4, 1));
    alignData();
    put(vif::unpackV4_8(count, vif::toBuffer | vif::unsignedBytes | 5));
    chunk.colours = write;
    for (u32 i = 0; i < count; i++)
        put(colours[first + i]);

    const v4f* const st = &texCoords[first];
    const v4f* const position = &positions[first];
    const v4f* const normal = normals.empty() ? nullptr : &normals[first];
    if (!packedLayout) {
        chunk.texCoords = putVectors(vif::unpackV4_32(count, vif::toBuffer | 6), st, count, 4);
        chunk.positions = putVectors(vif::unpackV4_32(count, vif::toBuffer | 4), position, count, 4);
        if (normal)
            chunk.normals = putVectors(vif::unpackV4_32(count, vif::toBuffer | 7), normal, count, 4);
        else
            alignData();
        return;
    }
    put(vif::stmask);
    put(twoFromData);
    chunk.texCoords = putVectors(vif::unpackV2_32(count, vif::toBuffer | 6), st, count, 2);
    put(vif::stmask);
    put(threeFromData);
    chunk.positions = flagged ? putVectors(vif::unpackV4_32(count, vif::toBuffer | 4), position, count, 4)
                              : putVectors(vif::unpackV3_32(count, vif::toBuffer | 4), position, count, 3);
    if (normal)
        chunk.normals = putVectors(vif::unpackV3_32(count, vif::toBuffer | 7), normal, count, 3);
}

void MeshBuilder::writeSprites(size_t first, u32 count, MeshChunk& chunk) {
    alignData();
    put(vif::unpackV4_32(2 * count, vif::toBuffer | 4));
    chunk.positions = reinterpret_cast<f32*>(write);
    for (size_t i = first; i < first + count; i++) {
        for (const u32 shift : {24, 16, 8, 0})
            put(colours[i] >> shift & 0xFF);
        for (const f32 component : {positions[i].x, positions[i].y, positions[i].z, positions[i].w})
            put(std::bit_cast<u32>(component));
    }
}

void* MeshBuilder::End() {
    while ((write - start) % 4)
        put(0);
    start[0] = dma::ret | u32((write - start) / 4 - 1);
    return write;
}

f32* MeshBuilder::putVectors(u32 code, const v4f* vectors, u32 count, int components) {
    alignData();
    put(code);
    f32* const place = reinterpret_cast<f32*>(write);
    for (u32 i = 0; i < count; i++) {
        const auto words = std::bit_cast<Quadword>(vectors[i]);
        for (int component = 0; component < components; component++)
            put(words.word[component]);
    }
    return place;
}

void MeshBuilder::put(u32 word) {
    full |= write == end;
    if (!full)
        *write++ = word;
}

void MeshBuilder::alignData() {
    while (!packedLayout && !full && (write - start) % 4 != 3)
        put(vif::nop);
}

}  // namespace corvanta
