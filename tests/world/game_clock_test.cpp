#include "world/game_clock.h"

#include <gtest/gtest.h>

namespace corvanta {
namespace {

TEST(GameClock, StepsAtTheRatesOfTheGameOnly) {
    EXPECT_EQ(GameClock::Step(), 0.016666668f);
    GameClock::SetRate(50);
    EXPECT_EQ(GameClock::Step(), 0.02f);
    GameClock::SetRate(30);
    EXPECT_EQ(GameClock::Step(), 0.02f);
    GameClock::SetRate(60);
    EXPECT_EQ(GameClock::Step(), 0.016666668f);
}

TEST(GameClock, IsStillRightAfterTenHours) {
    constexpr int seconds = 10 * 3600;
    GameClock::SetTime(0);
    for (int step = 0; step < seconds * 60; step++)
        GameClock::Advance();
    EXPECT_EQ(GameClock::Time(), f32(seconds));
}

}  // namespace
}  // namespace corvanta
