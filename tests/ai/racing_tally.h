#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <ranges>

#include "tests/support/measured_race.h"

namespace corvanta {

// The seeds of the races that a test takes its means from: 1 and 2, or up to CORVANTA_SEEDS.
inline auto raceSeeds() {
    const char* const wanted = std::getenv("CORVANTA_SEEDS");
    return std::views::iota(1u, 1u + u32(std::max(wanted ? std::atoi(wanted) : 2, 1)));
}

// The figures of several races, and what good racing asks of them.
class RacingTally {
public:
    // Runs a race that has been started, up to its end.
    void Run(MeasuredRace& race, const std::function<void()>& afterStep = {}) {
        const RaceWorld& world = race.World();
        EXPECT_TRUE(race.RunToTheEnd(afterStep));
        flyingTime += race.measures.flyingTime;
        flyingLaps += race.measures.flyingLaps;
        const RacingCounts counts = race.measures.Counts();
        EXPECT_LE(counts.hitsInLapOne, 4);
        EXPECT_GE(world.FinishedCount(), int(world.cars.size()) - 2);
        if (counts.touches + counts.offs >= worst.touches + worst.offs)
            worst = counts;
        sum += counts;
        races++;
        raceLaps += world.state.lapTotal;
    }

    void ExpectCleanRacing(const std::string& name) const {
        const f32 fiveLaps = f32(raceLaps) / 5;
        std::printf("%s, %d races: %s; mean lap %.2f s; the worst race: %s\n", name.c_str(), races,
                    sum.Text().c_str(), MeanLap(), worst.Text().c_str());
        EXPECT_LE(sum.hitsInLapOne, races);
        EXPECT_LE(f32(sum.touches) / fiveLaps, 2);
        EXPECT_LE(f32(sum.hits) / fiveLaps, 1);
        EXPECT_LE(f32(sum.offs) / fiveLaps, 4);
        EXPECT_LE(f32(sum.recoveries) / fiveLaps, 0.25f);
    }

    f32 MeanLap() const { return f32(flyingTime / flyingLaps); }
    f32 PassesInFiveLaps() const { return 5 * f32(sum.passes) / f32(raceLaps); }

private:
    RacingCounts sum, worst;
    int races = 0, raceLaps = 0, flyingLaps = 0;
    f64 flyingTime = 0;
};

inline int hitsOn(const MeasuredRace& race, int car) {
    return int(std::ranges::count_if(race.measures.incidents, [=](const RacingMeasures::Incident& incident) {
        return incident.car == car && incident.kind == RacingMeasures::Incident::Hit;
    }));
}

}  // namespace corvanta
