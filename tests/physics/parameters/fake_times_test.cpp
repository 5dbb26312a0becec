#include "physics/parameters/fake_times.h"

#include <gtest/gtest.h>

#include "database/driver.h"
#include "database/team.h"
#include "database/track.h"
#include "tests/support/text_files.h"
#include "world/component_registry.h"

namespace corvanta {
namespace {

struct Lap {
    f32 sector1, sector2, sector3, time, behind;
};

// With the same luck each time.
Lap drive(const FakeTimes& times, const char* driver, const char* team, i32 difficulty, f32 wetness,
          f32 offset) {
    u32 seed = 2004;
    ComponentRegistry::instance().currentSeed = &seed;
    Lap lap{0, 0, 0, 0, -1};
    times.GenerateLapTime(&lap.sector1, StringRef(driver).hash(), StringRef(team).hash(), difficulty, wetness,
                          offset);
    ComponentRegistry::instance().currentSeed = nullptr;
    return lap;
}

TEST(FakeTimes, FollowDriverTeamDifficultyAndWeather) {
    const TextFiles files{
        {"Drivers/ash.xml", "<driver name=\"ash\">\n<skill>100</skill>\n<consistency>80</consistency>"},
        {"Drivers/birch.xml", "<driver name=\"birch\">\n<skill>0</skill>\n<consistency>80</consistency>"},
        {"Dynamics/Teams/teams.xml", "<teams>\n<team name=\"weak\">\n<Engine>weak</Engine>"},
        {"Dynamics/Engine/weak.xml",
         "<engine name=\"weak\">\n<MaxSpeed>1860.1</MaxSpeed>"},  // 5 % less power
        {"Dynamics/FakeTimes/ashdene.xml", "<faketimes name=\"ashdene\">\n<LapTime>80</LapTime>"},
    };
    g_Drivers.Add("ash");
    g_Drivers.Add("birch");
    g_Teams.Add("weak");
    const FakeTimes times("ashdene");

    const Lap best = drive(times, "ash", "unknown", 3, 0, 0);
    EXPECT_GT(best.time, 80);
    EXPECT_LT(best.time, 80 * (1 + 0.012 * 0.7));
    EXPECT_NEAR(best.sector1, best.time * 0.30, 1e-4);
    EXPECT_NEAR(best.sector2, best.time * 0.38, 1e-4);
    EXPECT_NEAR(best.sector1 + best.sector2 + best.sector3, best.time, 1e-4);
    EXPECT_EQ(best.behind, -1);

    struct Case {
        const char *name, *driver, *team;
        i32 difficulty;
        f32 wetness, offset, factor;
    };
    const Case cases[] = {
        {"unskilled driver", "birch", "unknown", 3, 0, 0, 1.02},
        {"weak engine", "ash", "weak", 3, 0, 0, 1.015},
        {"easiest level", "ash", "unknown", 0, 0, 0, 1.045},
        {"level out of range", "ash", "unknown", 9, 0, 0, 1},
        {"half wet", "ash", "unknown", 3, 0.5, 0, 1.08},
        {"more than wet", "ash", "unknown", 3, 2, 0, 1.16},
    };
    for (const Case& row : cases) {
        const Lap lap = drive(times, row.driver, row.team, row.difficulty, row.wetness, row.offset);
        EXPECT_NEAR(lap.time / best.time, row.factor, 1e-4) << row.name;
    }
    EXPECT_NEAR(drive(times, "ash", "unknown", 3, 0, 2.5).time, best.time + 2.5, 1e-4);
    EXPECT_EQ(drive(times, "ash", "unknown", 3, 0, -500).time, 1);
}

TEST(FakeTimes, MakeSenseWithoutSensibleFigures) {
    const TextFiles files{
        {"Tracks/long.xml", "<track name=\"long\">\n<lapLengthKm>6</lapLengthKm>"},
        {"Dynamics/FakeTimes/odd.xml",
         "<faketimes name=\"odd\">\n<LapTime>-1</LapTime>\n<Sector1>0.7</Sector1>\n<Sector2>0.3</Sector2>"},
    };
    g_Tracks.Add("long");
    EXPECT_EQ(FakeTimes("long").LapTime, 99);
    EXPECT_EQ(FakeTimes("unknown").LapTime, 90);
    const FakeTimes odd("odd");
    EXPECT_EQ(odd.LapTime, 90);
    EXPECT_EQ(odd.Sector1, 0.30f);
    EXPECT_EQ(odd.Sector2, 0.38f);
}

}  // namespace
}  // namespace corvanta
