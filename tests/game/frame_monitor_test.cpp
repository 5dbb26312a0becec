#include "game/frame_monitor.h"

#include <gtest/gtest.h>

#include "platform/clock.h"
#include "platform/testing.h"
#include "render/detail_levels.h"
#include "render/renderer.h"

namespace corvanta {
namespace {

class FrameMonitorTest : public ::testing::Test {
protected:
    void SetUp() override {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        platform::clock::setStandard(platform::clock::Standard::Pal);
        frame(0);
        frame(0);
    }

    // A frame that ends on this line of the screen, and has taken this long.
    void frame(u32 line, u64 microseconds = 0) {
        platform::testing::addTime(microseconds);
        platform::testing::setScanLines(Renderer::frameStartStamp + line);
        monitor.JudgeProcessorTime();
        monitor.AwaitDisplay();
    }
    void lateFrame() { frame(100, 21'000); }

    FrameMonitor monitor;
};

TEST_F(FrameMonitorTest, ShedsDetailForLongFramesAndBringsItBackByDegrees) {
    constexpr struct {
        u32 line;
        f32 detail;
    } frames[] = {{300, 1}, {301, 0}, {300, 0}, {280, 0}, {279, 0.05f}, {279, 0.1f}, {290, 0.1f}, {400, 0}};
    for (const auto& [line, detail] : frames) {
        frame(line);
        EXPECT_FLOAT_EQ(GetDetail(1), detail) << line;
    }
}

TEST_F(FrameMonitorTest, ShedsDetailAtTheSecondLateFrameInARow) {
    lateFrame();
    frame(295);
    lateFrame();
    EXPECT_EQ(GetDetail(0), 1);
    lateFrame();
    EXPECT_EQ(GetDetail(0), 0);

    frame(290);
    EXPECT_EQ(GetDetail(0), 0);
    frame(289);
    EXPECT_FLOAT_EQ(GetDetail(0), 0.05f);
}

TEST_F(FrameMonitorTest, FramesJustTooLongDoNotHalveTheSpeed) {
    const u64 start = platform::clock::microseconds();
    for (int i = 0; i < 50; i++)
        lateFrame();
    EXPECT_LT(platform::clock::microseconds() - start, 50 * 25'000u);
}

}  // namespace
}  // namespace corvanta
