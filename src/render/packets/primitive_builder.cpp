#include "render/packets/primitive_builder.h"

#include <cstring>

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/vu/common.h"

namespace corvanta {

namespace {

constinit PacketRoom::Writer primitiveWriter{"PrimitiveBuilder"};

struct KindOfPrimitive {
    u32 type;
    u32 chunkVertices;
    bool everyThird;
};
constexpr KindOfPrimitive kindsOfPrimitive[] = {
    {gs::triangleStrip, 72, true}, {gs::triangleStrip, 72, false}, {gs::triangle, 24, true},
    {gs::triangleStrip, 54, true}, {gs::triangleStrip, 54, false},
};

}  // namespace

PrimitiveBuilder::PrimitiveBuilder() : room(primitiveWriter) {}

void PrimitiveBuilder::Begin(void* packet, int quadwords, Kind kind, bool gouraud, bool textured,
                             bool blended, bool antialiased, bool byUv, u32 context) {
    const KindOfPrimitive& chosen = kindsOfPrimitive[kind];
    room.Begin(packet, quadwords, PacketRoom::Tag::InFirstChunk);
    prim = u32(gs::prim(chosen.type, gouraud, textured, false, blended, antialiased, byUv, context));
    everyThird = chosen.everyThird;
    limit = chosen.chunkVertices;
    count = 0;
}

void PrimitiveBuilder::AddVertexNoCarry(v4f position, v4f texCoord, v4i colour, bool startStrip) {
    const bool completes = everyThird ? count % 3 == 2 : !startStrip;
    position.w = completes ? 0 : vu::completesNothing;
    vertices[count++] = {position, colour, texCoord};
    if (count == limit)
        WriteChunk();
}

void PrimitiveBuilder::AddVertex(v4f position, v4f texCoord, v4i colour, bool startStrip) {
    AddVertexNoCarry(position, texCoord, colour, startStrip);
    if (count > 0 || everyThird)
        return;
    // The strip goes on in the next chunk.
    for (const Vertex& last : {vertices[limit - 2], vertices[limit - 1]})
        AddVertexNoCarry(last.position, last.texCoord, last.colour, false);
}

// Four tags precede the vertices: for the primitive and for fans cut out of it, then both with blending.
void PrimitiveBuilder::WriteChunk() {
    const u32 unpacked = 4 + 3 * count;
    if (Quadword* next = room.TakeChunk(unpacked + 2)) {
        const u32 fan = u32(prim & ~gs::Prim::type.mask()) | gs::triangleFan;
        *next++ = {{vif::nop, vif::nop, vif::stcycl(4, 4),
                    vif::unpackV4_32(unpacked, vif::toBuffer | vif::unsignedBytes)}};
        for (const u32 each : {prim, fan, prim | gs::blended, fan | gs::blended}) {
            *next = gif::packedTag(each, gif::vertexRegisters, count);
            next++->word[3] = each & 0xFF;
        }
        std::memcpy(next, vertices, count * sizeof(Vertex));
        next[3 * count] = {{vif::nop, vif::nop, vif::nop, vif::mscnt}};
    }
    count = 0;
}

Quadword* PrimitiveBuilder::End() {
    if (count > 0)
        WriteChunk();
    return room.End();
}

void PrimStream::AddVertex(v4f position, v4f texCoord, u32 abgr, bool startStrip) {
    const v4i colour{{i32(abgr & 255), i32(abgr >> 8 & 255), i32(abgr >> 16 & 255), i32(abgr >> 24)}};
    PrimitiveBuilder::AddVertex(position, texCoord, colour, startStrip);
}

PacketBuffer MakeSquarePacket(v4f halfAlongS, v4f halfAlongT) {
    constexpr int quadwords = 20;
    PacketBuffer packet = MakePacketBuffer(quadwords);
    PrimStream strip;
    strip.Begin(packet.get(), quadwords, PrimStream::Strips, true, true, true);
    for (const f32 t : {1.0f, 0.0f})
        for (const f32 s : {0.0f, 1.0f})
            strip.AddVertex(halfAlongS * (2 * s - 1) + halfAlongT * (2 * t - 1), {s, t, 1}, 0x7F7F7F7F,
                            false);
    strip.End();
    return packet;
}

}  // namespace corvanta
