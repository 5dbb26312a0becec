#pragma once

#include "effects/frame_packets.h"
#include "render/packets/mesh_builder.h"
#include "render/packets/particle_packet.h"

namespace corvanta {

class ParticleSystem;
class Viewport;

// Draws particle systems. Each view gets packets of its own, since a billboard fades out as it grows to fill
// the picture: it neither hides everything nor vanishes at once when it passes the lens, and those that would
// cost the most pixels are never drawn.
class ParticleRenderer {
public:
    explicit ParticleRenderer(int quadwordsInFrame) : packets(size_t(quadwordsInFrame)) {}

    void Draw(const ParticleSystem& system, const Viewport& viewport);  // leaves its shader current

private:
    void DrawBillboards(const ParticleSystem& system, const Viewport& viewport);
    void DrawPoints(const ParticleSystem& system, const Viewport& viewport);

    FramePackets packets;
    ParticlePacket billboards;
    MeshBuilder points;
};

}  // namespace corvanta
