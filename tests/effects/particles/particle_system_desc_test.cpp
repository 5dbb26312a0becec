#include "effects/particles/particle_system_desc.h"

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "tests/support/drawing_fixture.h"

namespace corvanta {
namespace {

// Each number is its own place in a file of version 2.
std::string particleFile(i32 version, std::string name, std::string texture) {
    name.resize(32);
    texture.resize(32);
    std::string bytes = bytesOf(version) + name + texture;
    for (int place = 68; place < 504; place += 4)
        bytes += (place == 420 && version < 2 ? "skip" : "") + bytesOf(f32(place));
    return bytes;
}

bool loadParticles(ParticleSystemDesc& desc, const std::string& bytes) {
    const InputMemSource file("smoke.pb", bytes.data(), int(bytes.size()), "disc");
    return desc.Load("smoke.pb");
}

TEST(ParticleFiles, BothVersionsGiveTheSameDescription) {
    for (const i32 version : {1, 2}) {
        ParticleSystemDesc desc;
        ASSERT_TRUE(loadParticles(desc, particleFile(version, std::string(32, 'n'), "SMOKE.TGA")));
        EXPECT_EQ(desc.version, 2);
        EXPECT_EQ(desc.name, std::string(31, 'n'));
        EXPECT_STREQ(desc.textureName, "SMOKE.mip");
        EXPECT_EQ(desc.colourKeyC.below.y, 164 + 20);
        EXPECT_EQ(desc.velocityRange.base.x, 308);
        EXPECT_EQ(desc.startRate, 392);
        EXPECT_EQ(desc.gravityScale, 404);
        EXPECT_EQ(desc.lifetime.base, 456);
        EXPECT_EQ(desc.endScale.above, 500);
    }
}

TEST(ParticleFiles, AShortOrMissingOneChangesNothing) {
    ParticleSystemDesc desc;
    EXPECT_FALSE(desc.Load("smoke.pb"));
    EXPECT_FALSE(loadParticles(desc, particleFile(2, "smoke", "").substr(0, 503)));
    EXPECT_FALSE(loadParticles(desc, particleFile(1, "smoke", "").substr(0, 504)));
    EXPECT_STREQ(desc.name, "NoName");
    EXPECT_EQ(desc.startRate, 10);
}

using ParticleState = DrawingTest;

TEST_F(ParticleState, ParticlesBlendAsDescribedAndHideNothing) {
    const auto square = [&](f32 z, u32 colour) {
        drawPlain(keep(gridPacket(1, 1, [=](int x, int y) {
            return MeshCorner{.position = {f32(x), f32(y), z}, .colour = colour | opaque};
        })));
    };
    ParticleSystemDesc added;
    added.blendB = added.blendC = 2;
    added.blendFix = 64;
    square(8, 0);
    added.Apply();
    square(4, red);
    square(6, green);
    square(10, blue);
    EXPECT_EQ(shoot().at(260, 250), 0x007F7Fu);
}

}  // namespace
}  // namespace corvanta
