#include "core/published.h"
#include "tests/ai/racing_tally.h"
#include "tests/support/line_follower.h"

namespace corvanta {
namespace {

// This circuit has walls beside the road all the way round.
TEST(Walls, DoNotCarryAPlayerRoundOnFullThrottleAlone) {
    constexpr int player = 8;
    for (const int level : {1, 2}) {
        MeasuredRace race(
            {.laps = 3, .level = level, .playerCar = player, .change = [](ServerOptions& options) {
                 options.track = StringRef("torremar").hash();
                 options.damage = options.damageRetire = 0;
             }});
        Published<CarControlBlock> pad(StringRef("car08.playerinput").hash(), {.throttle = 127});
        race.Start();
        ASSERT_TRUE(race.RunToTheEnd());
        EXPECT_GE(race.Car(player).state.racePosition + 1, 15) << "at level " << level;
    }
}

// At every bend the player hits a wall or the car ahead, which stops him in a shorter distance than braking
// would. When he is stuck, he backs away.
TEST(Walls, AndCarsAreNoBrakesForAPlayerWhoSteersButNeverBrakes) {
    constexpr int player = 8, patience = 75, wayBack = 130;  // steps
    for (const u32 seed : raceSeeds()) {
        MeasuredRace race(
            {.seed = seed, .laps = 3, .playerCar = player, .change = [](ServerOptions& options) {
                 options.track = StringRef("torremar").hash();
                 options.damage = options.damageRetire = options.tyreWear = 0;
             }});
        const RaceWorld& world = race.World();
        const RacingLine& lines = *world.trackData.racingLines;
        const CarLogic& car = race.Car(player);
        LineFollower eyes(world.racingLine, LineFollower::Closed, lines.bends, lines.samples.table);
        Published<CarControlBlock> pad(StringRef("car08.playerinput").hash());
        int stuck = 0, back = 0;
        race.Start();
        ASSERT_TRUE(race.RunToTheEnd([&] {
            const i16 steering = eyes.Controls(car.dynamics).steering;
            pad = {.throttle = 127, .steering = steering};
            stuck = world.state.raceBegun && car.Speed() < 1.5f ? stuck + 1 : 0;
            if (stuck == patience)
                back = wayBack;
            if (back == 0)
                return;
            --back;
            stuck = 0;
            pad = {.brake = u8(back < wayBack - 10 ? 127 : 0), .steering = i16(-steering)};
        }));
        EXPECT_GE(car.state.laps, 2) << seed;
        EXPECT_GE(car.state.racePosition + 1, 10) << seed;
    }
}

}  // namespace
}  // namespace corvanta
