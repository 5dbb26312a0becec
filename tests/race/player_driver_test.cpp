#include "race/player/player_driver.h"

#include <gtest/gtest.h>

#include "tests/support/published.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {
namespace {

TEST(PlayerDriver, GivesHisCarASetUpUnlessItHasNoNumbers) {
    TestRaceMode race({.cars = 1, .playerCar = 0});
    race.Start();
    DriverSetup setup = published<DriverSetup>("player0.defaultSetup");
    ASSERT_GT(setup.gearCount, 0);
    setup.fuel = 12;
    setup.antiLock = 9;
    setup.biasIndex = 2;
    race.Player().ApplySetup(setup);
    setup.fuel = 20;
    setup.camber[1] = NAN;
    race.Player().ApplySetup(setup);

    race.Player().GetSetup(setup);
    EXPECT_EQ(setup.fuel, 12);
    EXPECT_EQ(setup.antiLock, 3);
    EXPECT_EQ(race.Car(0).dynamics.telemetry.brakeBias, setup.controls.bias[2]);
    EXPECT_EQ(published<DriverSetup>("player0.defaultSetup").fuel, 12);
}

TEST(PlayerDriver, KnowsTheGapsAtTheLastTimingLine) {
    TestRaceMode race({.cars = 3, .playerCar = 1});
    const PlayerRecord& record = race.Player().record;
    const auto crosses = [&](int index, f32 time) {
        GameClock::SetTime(time);
        race.World().timing.NoteLineCrossing(race.Car(index), 0, time);
        race.Player().Update();
    };
    crosses(0, 10);
    EXPECT_EQ(record.gapAhead, -1);
    crosses(1, 11.5f);
    EXPECT_EQ(record.gapAhead, 1.5f);
    crosses(0, 12);
    EXPECT_EQ(record.gapBehind, 0.5f) << "it grows while the other has not come by";
    crosses(2, 13.5f);
    crosses(0, 20);
    EXPECT_EQ(record.gapBehind, 2);
}

}  // namespace
}  // namespace corvanta
