#pragma once

#include "core/maths/vector.h"
#include "render/packets/packet_room.h"

namespace corvanta {

// Builds a packet of turned squares for the billboard shader: Begin, particles, End. It allocates nothing.
class ParticlePacket {
public:
    static constexpr int chunkParticles = 38;
    static constexpr int QuadwordsFor(int particles) {
        return 1 + 10 * ((particles + chunkParticles - 1) / chunkParticles) + 3 * particles;
    }

    ParticlePacket();

    void SetTextureSize(int texels) { textureSize = u32(texels); }
    void Begin(void* buffer, int quadwords);  // aligned to 16 bytes; chunks that don't fit are left out
    void AddParticle(v4f position, v4f colour, f32 size, f32 angle);  // colours 0 to 255 with 128 for full
    Quadword* End();                                                  // the end of the packet

private:
    struct Particle {
        v4f turn;
        v4i colour;
        v4f centre;  // w: the size
    };

    void WriteChunk();

    PacketRoom room;
    u32 textureSize = 0;
    u32 count = 0;
    Particle particles[chunkParticles];  // of the open chunk
};

}  // namespace corvanta
