#include "render/packets/particle_packet.h"
#include "render/packets/primitive_builder.h"
#include "render/packets/strip_mesh.h"
#include "tests/support/console.h"
#include "tests/support/drawing_fixture.h"

namespace corvanta {
namespace {

class PacketWriters : public DrawingTest {
protected:
    static constexpr u32 untouched = 0xABABABAB;

    // Each function writes this many vertices or particles, and returns the packet's end.
    static Quadword* writeStrip(Quadword* packet, int quadwords, int vertices) {
        PrimitiveBuilder builder;
        builder.Begin(packet, quadwords, PrimitiveBuilder::Strips, true, false, false);
        for (int i = 0; i < vertices; i++)  // each pair is 2 pixels further, from pixel (0, 240) on
            builder.AddVertex({f32(i / 2) / 8 - 16, f32(i % 2), 16}, {0, 0, 1}, {{255, 0, 0, 128}}, false);
        return builder.End();
    }
    static Quadword* writeSkin(Quadword* packet, int quadwords, int vertices) {
        StripMesh mesh;
        mesh.Clear(packet, quadwords);
        for (int first = 0; first < vertices; first += 4) {
            mesh.Reset(4, true);
            for (int i = 0; i < 4; i++) {
                mesh.AddPosition({});
                mesh.AddBlendPosition({});
                mesh.AddVertexNormal({});
                mesh.AddBlendNormal({});
                mesh.AddPackedColour(0);
                mesh.AddUV(0, 0);
                mesh.SetBoneWeights(0, 0, 1, 0);
            }
            mesh.Build();
        }
        return mesh.End();
    }
    static Quadword* writeParticles(Quadword* packet, int quadwords, int count) {
        ParticlePacket particles;
        particles.Begin(packet, quadwords);
        for (int i = 0; i < count; i++)
            particles.AddParticle({}, {}, 1, 0);
        return particles.End();
    }
};

TEST_F(PacketWriters, AStripGoesOnAcrossChunks) {
    Quadword* const packet = room(1000);
    writeStrip(packet, 1000, 202);
    drawPlain(packet);
    EXPECT_EQ(shoot().count(red), 200 * 16);
}

TEST_F(PacketWriters, TrianglesAndMarkedStripsStayApart) {
    for (const PrimStream::Kind kind :
         {PrimStream::Triangles, PrimStream::ShortTriangles, PrimStream::PlainTriangles, PrimStream::Strips,
          PrimStream::ShortStrips}) {
        const bool isStrip = kind == PrimStream::Strips || kind == PrimStream::ShortStrips;
        Quadword* const packet = room(1000);
        PrimStream stream;
        stream.Begin(packet, 1000, kind, true, false, false);
        for (int square = 0; square < 30; square++)  // of 8 x 16 pixels, with gaps
            for (const int corner : isStrip ? std::vector{0, 1, 2, 3} : std::vector{0, 1, 2, 1, 2, 3})
                stream.AddVertex({f32(square - 15) + f32(corner / 2) / 2, f32(corner % 2), 16}, {0, 0, 1},
                                 green | opaque, corner < 2);
        stream.End();
        drawPlain(packet);
        EXPECT_NEAR(shoot().count(green), 30 * 8 * 16, 30 * 16) << kind;
    }
}

TEST_F(PacketWriters, AChunkThatDoesntFitIsDroppedAndReportedOnce) {
    const struct {
        const char* name;
        Quadword* (*write)(Quadword*, int, int);
        int count, quadwords;  // of two chunks
        int ofTheFirst;
    } cases[] = {{"PrimitiveBuilder", writeStrip, 80, 222 + 36, 222},
                 {"StripMesh", writeSkin, 8, 27 + 26, 27},
                 {"ParticlePacket", writeParticles, 39, ParticlePacket::QuadwordsFor(39), 125}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Quadword* const packet = room(c.quadwords);
        packet[c.quadwords - 1].word[0] = untouched;
        const std::string said = printed([&] {
            EXPECT_EQ(c.write(packet, c.quadwords - 1, c.count) - packet, c.ofTheFirst);
            EXPECT_EQ(c.write(packet, c.quadwords - 1, c.count) - packet, c.ofTheFirst);
        });
        EXPECT_EQ(packet[0].word[0], dma::ret | u32(c.ofTheFirst - 1));
        EXPECT_EQ(packet[c.quadwords - 1].word[0], untouched);
        EXPECT_TRUE(said.starts_with(c.name) && std::ranges::count(said, '\n') == 1) << said;
        EXPECT_EQ(c.write(packet, c.quadwords, c.count) - packet, c.quadwords);

        EXPECT_EQ(c.write(packet, c.quadwords, 0) - packet, 1);
        EXPECT_EQ(packet[0].half[0], dma::ret);
        EXPECT_EQ(packet[0].half[1], 0u);
    }
}

}  // namespace
}  // namespace corvanta
