#include "core/published.h"
#include "tests/ai/racing_tally.h"

namespace corvanta {
namespace {

// The walls of this circuit stand at the road all the way round.
TEST(Walls, CarryNobodyRoundWhoOnlyHoldsTheThrottle) {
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

}  // namespace
}  // namespace corvanta
