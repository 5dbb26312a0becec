#include "render/packets/particle_packet.h"

#include <cstring>

#include "core/maths/trigonometry.h"
#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"

namespace corvanta {

namespace {

constinit PacketRoom::Writer particleWriter{"ParticlePacket"};

// Brings an angle into -pi to pi: a full turn is 25 bits, and the bits above them are dropped.
f32 withinHalfTurn(f32 angle) {
    const u32 steps = u32(platform::truncToInt(angle * (0x1p24f / pi)));
    return f32(i32(steps << 7) >> 7) * (pi / 0x1p24f);
}

}  // namespace

ParticlePacket::ParticlePacket() : room(particleWriter) {}

void ParticlePacket::Begin(void* buffer, int quadwords) {
    room.Begin(buffer, quadwords, PacketRoom::Tag::Alone);
    count = 0;
}

void ParticlePacket::AddParticle(v4f position, v4f colour, f32 size, f32 angle) {
    using platform::truncToInt;
    const f32 turn = withinHalfTurn(angle), sine = sinf(turn);
    particles[count++] = {
        {-sine, cosf(turn), sine, size},
        {{truncToInt(colour.x), truncToInt(colour.y), truncToInt(colour.z), truncToInt(colour.w)}},
        {position.x, position.y, position.z, size}};
    if (count == chunkParticles)
        WriteChunk();
}

void ParticlePacket::WriteChunk() {
    constexpr u32 prim = gs::triangleStrip | gs::textured | gs::blended | gs::byUv;
    const u32 unpacked = 8 + 3 * count, far = 16 * textureSize;
    if (Quadword* const chunk = room.TakeChunk(unpacked + 2)) {
        chunk[0] = {{vif::stcycl(4, 4), vif::nop, vif::nop, vif::unpackV4_32(unpacked, vif::toBuffer)}};
        chunk[1] = gif::packedTag(prim, gif::billboardRegisters, 1);
        chunk[2] = {.half = {gs::scissor(0, 512, 0, 512), gs::SCISSOR_1}};  // ignored: the view's stays
        chunk[3] = gif::packedTag(prim, {gif::addressAndData, 1}, 1);
        chunk[4] = {};
        for (u32 corner = 0; corner < 4; corner++)
            chunk[5 + corner] = {{corner % 2 * far, corner / 2 * far, 1, count}};
        std::memcpy(chunk + 9, particles, count * sizeof(Particle));
        chunk[unpacked + 1] = {{vif::mscnt}};
    }
    count = 0;
}

Quadword* ParticlePacket::End() {
    if (count > 0)
        WriteChunk();
    return room.End();
}

}  // namespace corvanta
