#include "render/renderer.h"

#include <gtest/gtest.h>

#include <utility>

#include "effects/screen_image.h"
#include "platform/clock.h"
#include "platform/graphics.h"
#include "platform/packets.h"
#include "platform/testing.h"
#include "platform/vu1.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "tests/support/packets.h"

namespace corvanta {
namespace {

// The renderer as the game starts it.
class TheRenderer : public ::testing::Test {
protected:
    void SetUp() override {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        Renderer::Init(3, 0, 2, 880000);
        ScreenImage::Init();
        Renderer::InitTextureMemory();
    }
};

TEST_F(TheRenderer, StartsWithABlackScreen) {
    EXPECT_EQ(Renderer::pendingChains, 0u);
    const platform::testing::Frame frame = platform::testing::frame();
    EXPECT_EQ(frame.pixels, std::vector<u32>(512 * 512, 0));
    for (const u32 block : {0u, 0x1000u, 0x3FE0u}) {  // all memory, not only the screen's
        u32 pixels[64 * 32];
        platform::graphics::readImage(block, 1, platform::gs::CT32, 0, 0, 64, 32, pixels);
        for (const u32 pixel : pixels)
            ASSERT_EQ(pixel, 0xFF000000) << block;
    }
}

TEST_F(TheRenderer, ClosesTheUploadsOfAFrameOnce) {
    const u32 before = Renderer::frameCounter;
    for (u32 frame = 1; frame <= 3; frame++) {
        Display::BeginFrame(true);
        if (frame > 1)
            Renderer::KickDma();
        if (frame > 2)
            Renderer::KickDma();
        Display::Present();
        Renderer::Flush();
        Renderer::WaitDma();
        EXPECT_EQ(Renderer::frameCounter - before, frame);
        EXPECT_EQ(Renderer::pendingChains, 0u);
    }
}

// With the real clock a frame's own picture is shown after it, and with the stepped one that of the frame
// before.
TEST_F(TheRenderer, ShowsEachFrameInItsTurn) {
    const auto shownBehind = [](u32 colour) {
        Display::BeginFrame(true);
        Display::DrawTarget().Clear(colour);
        Renderer::FinishFrame();
        Renderer::ShowFrame();
        return platform::testing::frame().at(100, 100);
    };
    constexpr u32 colours[] = {0x112233, 0x445566, 0x778899, 0xAABBCC};
    u32 before = 0;
    for (const u32 colour : colours)
        EXPECT_EQ(shownBehind(colour), std::exchange(before, colour));
    platform::testing::set(platform::settings::Key::Clock, "real");
    for (const u32 colour : colours)
        EXPECT_EQ(shownBehind(colour), colour);
}

// Has the frame call a program for the vector unit.
void emitCall(const platform::testing::PacketMemory& upload, void (*program)(platform::Vu1&, u32)) {
    constexpr u32 id = 6;
    platform::registerVu1Program({id, program, [](platform::Vu1&) {}});
    platform::writeVu1Upload(upload.start, id, 1);
    EmitDmaCall(upload.start);
    *MasterChain::Append(1) = dma::tag(dma::cnt, 0, vif::mscal(0));
}

TEST_F(TheRenderer, NotesHowLongAFrameWasDrawn) {
    platform::testing::PacketMemory upload;
    emitCall(upload, [](platform::Vu1&, u32) { platform::testing::setScanLines(130); });
    platform::testing::setScanLines(100);
    Renderer::Flush();
    Renderer::WaitDma();
    EXPECT_EQ(Renderer::chainStartStamp, 100u);
    EXPECT_EQ(Renderer::gsFrameTime, 30);
}

// A frame's drawing goes on beside the game.
TEST_F(TheRenderer, CountsTheTimeOfDrawingAsTheFrames) {
    platform::testing::set(platform::settings::Key::Clock, "real");
    platform::testing::PacketMemory upload;
    emitCall(upload, [](platform::Vu1&, u32) {
        platform::testing::setScanLines(platform::clock::scanLines() + 10'000);
    });
    Renderer::FinishFrame();
    Renderer::ShowFrame();
    Renderer::WaitDma();
    EXPECT_GE(Renderer::FrameLines(), 10'000u);
}

TEST_F(TheRenderer, BlendsByAlphaByAFixedShareOrAdds) {
    const struct {
        int fix;
        Blend mode;
        u64 alpha, test;
    } cases[] = {{64, Blend::ByAlpha, 0x44, 0x70000},           {64, Blend::ByFixed, 0x4000000064, 0x50000},
                 {64, Blend::Added, 0x4000000068, 0x50000},     {64, Blend::OverFaded, 0x4000000029, 0x50000},
                 {sourceAlpha, Blend::ByFixed, 0x44, 0x50000},  {sourceAlpha, Blend::Added, 0x48, 0x50000},
                 {sourceAlpha, Blend::OverFaded, 0x09, 0x50000}};
    platform::testing::gsRegisters();
    for (const auto& c : cases) {
        Renderer::SetBlendMode(c.fix, c.mode);
        Renderer::Flush();
        const std::vector<platform::testing::RegisterWrite> writes = platform::testing::gsRegisters();
        ASSERT_EQ(writes.size(), 3u);
        EXPECT_EQ(writes[0].value, c.alpha) << std::hex << c.alpha;
        EXPECT_EQ(writes[1].value, 0u) << std::hex << c.alpha;
        EXPECT_EQ(writes[2].value, c.test) << std::hex << c.alpha;
    }
}

}  // namespace
}  // namespace corvanta
