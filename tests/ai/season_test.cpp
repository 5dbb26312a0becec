#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <string>

#include "tests/support/measured_race.h"

namespace corvanta {
namespace {

constexpr int hardest = 3;

// The mean flying lap of a car alone on the track, over several days.
f32 meanDrivenLap(int driver, int level) {
    constexpr u32 days = 6;
    f64 time = 0;
    int laps = 0;
    for (u32 seed = 1; seed <= days; seed++) {
        MeasuredRace race(
            {.seed = seed, .laps = 2, .cars = 1, .level = level, .change = [=](ServerOptions& options) {
                 options.drivers[0] = options.drivers[driver];
             }});
        race.Start();
        EXPECT_TRUE(race.RunToTheEnd());
        time += race.measures.flyingTime;
        laps += race.measures.flyingLaps;
    }
    return f32(time / laps);
}

f32 meanMadeUpLap(const CarLogic& car) {
    constexpr int days = 1000;
    f64 time = 0;
    for (int day = 0; day < days; day++)
        time += car.world.GetFakeLapTime(car).lap;
    return f32(time / days);
}

TEST(Season, LapsThatNobodyDrivesTakeAsLongAsDrivenOnes) {
    constexpr int first = 0, middle = 9, last = 19;
    for (int level = 0; level <= hardest; level++) {
        std::map<int, f32> driven;
        for (const int driver : {first, middle, last})
            driven[driver] = meanDrivenLap(driver, level);
        const MeasuredRace race({.level = level});
        for (const auto& [driver, lap] : driven)
            EXPECT_NEAR(meanMadeUpLap(race.Car(driver)) / lap, 1, 0.01f)
                << "level " << level << ", " << driver;
        EXPECT_GE(driven[last] - driven[first], 1) << level;
    }
}

TEST(Season, HasSeveralWinnersAndAChampionWhoCanBeBeaten) {
    constexpr int seasons = 50, rounds = 18;
    const MeasuredRace race({.level = hardest});
    int dull = 0;
    for (int season = 0; season < seasons; season++) {
        std::map<int, int> wins;
        for (int round = 0; round < rounds; round++) {
            std::map<f32, int> order;  // by the lap that a skipped race is made up from
            for (const CarLogic* const car : race.World().cars)
                order.emplace(car->world.GetFakeLapTime(*car).lap, car->Index());
            wins[order.begin()->second]++;
        }
        const int most = std::ranges::max_element(wins, {}, &std::pair<const int, int>::second)->second;
        dull += wins.size() < 4 || most > 10;
    }
    EXPECT_LE(dull, seasons / 10);
}

}  // namespace
}  // namespace corvanta
