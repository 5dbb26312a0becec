#include <gtest/gtest.h>

#include "core/memory/memory.h"
#include "platform/testing.h"
#include "tests/support/paths.h"
#include "tests/support/png_file.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

TEST(HudInARace, ShowsTheRevsTheSpeedAndTheCarOnTheMap) {
    using namespace sample_game;
    const auto picture = [] {
        SetVideo(Video::Pictures);
        Frames(3);
        SetVideo(Video::Blind);
        return platform::testing::frame();
    };
    const auto litLights = [](const platform::testing::Frame& frame) {
        int lit = 0;
        for (const u32 x : {426, 435, 444, 453, 479, 488, 497, 506})
            lit += (frame.at(x, 487) & 255) > 180;
        return lit;
    };
    Start();
    ASSERT_EQ(Script("local driver, team = game.grid(1) game.playerdriver(driver) game.playerteam(team)"),
              "");
    Create(GameKind::Custom1P);
    Frames(190);
    EXPECT_EQ(litLights(picture()), 0);
    Act("pad0 press cross");
    Frames(50);
    EXPECT_EQ(litLights(picture()), 8);

    const u64 allocations = Memory::GetAllocationCount();
    Frames(500);
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
    const platform::testing::Frame last = picture();
    writeFrame(resultPath("hud.png"), last);
    int inked = 0;
    for (u32 y = 418; y < 450; y++)
        inked += (last.at(440, y) & 0xE0E0E0) == 0xE0E0E0;
    EXPECT_GT(inked, 6) << "a third digit";
    EXPECT_EQ(last.at(466, 261) & 0x808080, 0x000080u) << "the red marker";
}

}  // namespace
}  // namespace corvanta
