#include "render/display.h"

#include "core/time.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/scene/viewport.h"
#include "render/textures/vram_manager.h"
#include "tests/support/chain_fixture.h"

namespace corvanta {
namespace {

class Screen : public ChainTest {
protected:
    void SetUp() override {
        ChainTest::SetUp();
        VramManager::Reset();
        Display::Open(3, 0, 2);
    }

    // Lines starting at `top` in one colour, a little nearer than a cleared picture.
    static void fill(i32 top, i32 lines, u32 abgr) {
        const u32 x = gs::fixed4((4096 - Display::width) / 2),
                  y = gs::fixed4((4096 - Display::height) / 2 + top);
        GsChunkWriter chunks;
        chunks.Set(gs::PRIM, gs::sprite);
        chunks.Set(gs::RGBAQ, gs::rgbaq(abgr));
        chunks.Set(gs::XYZ2, gs::xyz2(x, y, 1));
        chunks.Set(gs::XYZ2, gs::xyz2(x + gs::fixed4(Display::width), y + gs::fixed4(lines), 1));
    }
    // What the screen shows while the frame is drawn.
    static platform::testing::Frame endFrame() {
        Display::Present();
        RenderState::FlushChain();
        return platform::testing::frame();
    }
};

// A frame appears with the Present after the next one, whole and in the right order.
TEST_F(Screen, ShowsEachFrameWhileTheNextOneIsDrawn) {
    constexpr u32 colours[] = {0x0000FF, 0x00FF00, 0xFF0000, 0xFFFFFF};
    u32 before = 0;
    for (const u32 colour : colours) {
        Display::BeginFrame(true);
        fill(0, 256, colour);
        const RenderTarget* const drawn = &Display::DrawTarget();
        const platform::testing::Frame shown = endFrame();
        EXPECT_NE(&Display::DrawTarget(), drawn);
        ASSERT_EQ(shown.width, 512u);
        ASSERT_EQ(shown.height, 512u);
        EXPECT_EQ(shown.at(0, 0), before);
        EXPECT_EQ(shown.at(511, 254), before);
        EXPECT_EQ(shown.at(100, 256), 0u);
        EXPECT_EQ(shown.at(511, 511), 0u);
        before = colour;
    }
}

TEST_F(Screen, MixesEachLineWithTheNextSoThatNothingFlickers) {
    Display::BeginFrame(true);
    for (i32 y = 1; y < 512; y += 2)
        fill(y, 1, 0xFFFFFF);
    endFrame();
    const platform::testing::Frame shown = endFrame();
    for (u32 y = 0; y < 511; y++)
        ASSERT_EQ(shown.at(300, y), y % 2 ? 0x808080u : 0x7F7F7Fu) << y;
    EXPECT_EQ(shown.at(300, 511), 0xFFFFFFu);
}

TEST_F(Screen, ItsDepthCanBeClearedUnderThePicture) {
    Display::BeginFrame(true);
    fill(0, 512, 0x0000FF);
    fill(0, 200, 0x00FF00);  // as far away: hidden
    Display::DrawTarget().depthClear.Emit();
    fill(200, 200, 0xFF0000);
    endFrame();
    const platform::testing::Frame shown = endFrame();
    EXPECT_EQ(shown.at(0, 100), 0x0000FFu);
    EXPECT_EQ(shown.at(511, 300), 0xFF0000u);
    EXPECT_EQ(shown.at(0, 500), 0x0000FFu);
}

// A view is made once, and each frame is drawn into the other buffer.
TEST_F(Screen, IsDrawnIntoThroughAView) {
    Viewport view("test");
    view.x = 64;
    view.y = 32;
    view.width = 128;
    view.height = 64;
    view.target = &Display::DrawTarget();
    u32 before = 0;
    for (const u32 colour : {0x0000FFu, 0x00FF00u, 0xFF0000u}) {
        Display::BeginFrame(true);
        RenderState::SetViewport(&view);
        RenderState::ApplyViewportTarget();
        fill(0, 512, colour);
        const platform::testing::Frame shown = endFrame();
        for (const auto& [x, y] : {std::pair(64, 32), {191, 32}, {64, 94}, {191, 94}})
            EXPECT_EQ(shown.at(x, y), before) << x << ", " << y;
        for (const auto& [x, y] : {std::pair(63, 32), {192, 32}, {64, 30}, {64, 96}})
            EXPECT_EQ(shown.at(x, y), 0u) << x << ", " << y;
        before = colour;
    }
}

TEST_F(Screen, OnlyTheFirstBeginOfAFrameStartsUploads) {
    const auto quadwords = [](bool clear) {
        const Quadword* const before = MasterChain::write;
        Display::BeginFrame(clear);
        return MasterChain::write - before;
    };
    EXPECT_EQ(quadwords(false), 3);
    EXPECT_EQ(quadwords(false), 1);
    EXPECT_GT(quadwords(true), 1);
    endFrame();
    EXPECT_EQ(quadwords(false), 3);
}

TEST_F(Screen, KeepsItsPositionForThePlayer) {
    int x = 0, y = 0;
    Display::SetPosition(700, 66);
    Display::GetPosition(&x, &y);
    EXPECT_EQ(x, 700);
    EXPECT_EQ(y, 66);
    Display::Close();
    Display::SetPosition(1, 1);
    Display::GetPosition(&x, &y);
    EXPECT_EQ(x, 700);
}

TEST_F(Screen, OpensInEveryWholePicture) {
    const struct {
        int mode, opened, width, height;
    } cases[] = {{0, 1, 512, 512}, {1, 0, 0, 0},     {2, 1, 640, 480}, {4, 1, 640, 448}, {5, 0, 0, 0},
                 {6, 1, 640, 512}, {8, 1, 640, 448}, {9, 1, 640, 480}, {10, 0, 0, 0}};
    EXPECT_EQ(Display::Open(3, 2, 2), 0) << "it is open";
    EXPECT_EQ(g_scanLineRate, 15625);
    for (const auto& c : cases)
        for (const int pixelFormat : {0, 1, 2}) {
            SCOPED_TRACE(c.mode);
            SCOPED_TRACE(pixelFormat);
            Display::Close();
            ASSERT_EQ(Display::Open(c.mode < 8 ? 2 : 0x50, c.mode, pixelFormat), c.opened);
            if (!c.opened)
                continue;
            EXPECT_EQ(g_scanLineRate, c.mode < 8 ? 15734 : 31468);
            Display::BeginFrame(true);
            fill(c.height - 2, 2, 0x08F8F8);
            endFrame();
            const platform::testing::Frame shown = endFrame();
            EXPECT_EQ(shown.width, u32(c.width));
            EXPECT_EQ(shown.height, u32(c.height));
            EXPECT_EQ(shown.at(u32(c.width) - 1, u32(c.height) - 1), 0x08F8F8u);
            EXPECT_EQ(shown.at(0, 0), 0u);
        }
}

}  // namespace
}  // namespace corvanta
