#include "database/championship.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <functional>
#include <string>

#include "core/streams/memory_streams.h"
#include "database/driver.h"
#include "database/standings.h"
#include "database/team.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

HString named(const char* name) { return StringRef(name).hash(); }

// 22 drivers, d0 to d21, and 11 teams, t0 to t10: one more of each than there are places.
class ChampionshipTest : public ::testing::Test {
protected:
    ChampionshipTest() {
        for (int i = 0; i < 22; ++i)
            g_Drivers.Add(("d" + std::to_string(i)).c_str());
        for (int i = 0; i < 11; ++i)
            g_Teams.Add(("t" + std::to_string(i)).c_str());
    }

    // Runs a whole round with these entries and finishing positions.
    void race(std::initializer_list<ChampionshipEntry> entries,
              std::initializer_list<std::pair<const char*, int>> results) {
        season.SetRoundEntries(entries);
        season.StartRound();
        for (const auto& [driver, position] : results)
            season.AddResult(named(driver), position, {});
        season.EndRound();
    }

    std::string image() const {
        std::string bytes(sizeof season, '\0');
        OutputMem stream(bytes.data(), int(bytes.size()));
        season.WriteImage(stream);
        return bytes;
    }

    std::string standings(int count) const {
        std::string names;
        for (int standing = 0; standing < count; ++standing) {
            for (const auto& driver : g_Drivers) {
                if (driver->name.hash() == season.GetDriverAtStanding(standing))
                    names += driver->name.text + std::string(" ");
            }
        }
        return names;
    }

    const ChampionshipEntry a{named("d0"), named("t0")}, b{named("d1"), named("t1")},
        c{named("d2"), named("t2")}, d{named("d3"), named("t2")};
    Championship season;
};

TEST_F(ChampionshipTest, ScoresEightPlaces) {
    struct Case {
        int position, points;
    };
    for (const Case& row : {Case{0, 10}, {1, 8}, {2, 6}, {3, 5}, {7, 1}, {8, 0}, {19, 0}, {-1, 0}})
        EXPECT_EQ(PointsForPosition(row.position), row.points) << row.position;
}

TEST_F(ChampionshipTest, SplitsLevelDriversByTheirPlacesThenByTheirFirstEntry) {
    const std::array drivers{d.driver, c.driver, b.driver, a.driver};
    season.SetInitialOrder(drivers, {});
    EXPECT_EQ(standings(4), "d3 d2 d1 d0 ");
    season.SetRoundEntries(std::array{a, b, c});
    EXPECT_EQ(standings(3), "d2 d1 d0 ");  // no round is completed: the order of the seeding

    race({a, b, c}, {{"d0", 10}, {"d1", 9}, {"d2", 10}});
    EXPECT_EQ(standings(3), "d1 d0 d2 ");  // of the two level ones, d0 comes first in round 0

    race({c, d, a, b}, {{"d0", 10}, {"d1", 11}, {"d2", 10}, {"d3", 18}});
    EXPECT_EQ(standings(4), "d1 d0 d2 d3 ");
    race({d}, {{"d3", 7}});
    EXPECT_EQ(standings(4), "d3 d1 d0 d2 ");
    EXPECT_EQ(season.GetDriverStanding(named("d20")), Championship::notRanked);

    season.Reset();
    race({a, b}, {{"d1", 10}});
    race({d}, {{"d3", 10}});
    EXPECT_EQ(standings(3), "d1 d3 d0 ") << "level with one who came later";
}

TEST_F(ChampionshipTest, TellsWhatHappenedInARound) {
    season.SetRoundEntries(std::array{a, b, c, d});
    EXPECT_EQ(season.GetWinner(0), a.driver);  // until the results are in
    season.SetGridPosition(a.driver, 1);
    season.SetGridPosition(c.driver, 3);
    season.SetGridPosition(d.driver, 2);
    season.AddResult(c.driver, 0, {.seconds = 5400.25f});
    season.AddResult(a.driver, 1, {ResultTime::lapped, {.laps = 49}});
    season.AddResult(b.driver, 2, {ResultTime::retired, {.laps = 12}});
    season.AddResult(d.driver, 3, {ResultTime::disqualified, {.laps = 50}});
    season.SetFastestLap({78.5f, b.driver});
    season.SetDriverValue(b.driver, -7);
    season.StartRound();
    EXPECT_EQ(image()[4], 1) << "in progress";
    season.EndRound();
    EXPECT_EQ(image()[4], 0);

    EXPECT_EQ(season.GetPoleSitter(0), b.driver);
    EXPECT_EQ(season.GetWinner(0), c.driver);
    EXPECT_EQ(season.GetWinningTeam(0), c.team);
    EXPECT_EQ(season.GetFinishPosition(0, d.driver), 3);
    EXPECT_EQ(season.GetRoundPoints(0, d.driver), 5);
    EXPECT_EQ(season.GetTeamPoints(c.team), 15);
    EXPECT_EQ(season.GetRaceTime(0, c.driver).seconds, 5400.25f);
    EXPECT_EQ(season.GetRaceTime(0, b.driver).kind, ResultTime::retired);
    EXPECT_EQ(season.GetRaceTime(0, b.driver).laps, 12u);
    EXPECT_EQ(season.GetFastestLap(0).driver, b.driver);
    EXPECT_EQ(season.GetDriverValue(b.driver), -7);

    HString first = named("x"), second = named("y");
    season.GetTeammates(0, a.team, &first, &second);
    EXPECT_EQ(first, a.driver);
    EXPECT_EQ(second, named("y"));
    season.GetTeammates(0, c.team, &first, &second);
    EXPECT_EQ(first, c.driver);
    EXPECT_EQ(second, d.driver);

    for (const int round : {1, 18, -1}) {
        SCOPED_TRACE(round);
        EXPECT_FALSE(season.HasDriverInRound(round, a.driver));
        EXPECT_EQ(season.GetFinishPosition(round, d.driver), 0);
        EXPECT_EQ(season.GetWinner(round), noName);
        EXPECT_EQ(season.GetTeamOfDriver(round, a.driver), named("-"));
    }
}

TEST_F(ChampionshipTest, BeginsANewSeasonOverTheOldEntries) {
    race({a, b, c}, {{"d0", 0}, {"d1", 1}, {"d2", 2}});
    season.SetDriverValue(a.driver, 5);
    season.Reset();
    EXPECT_EQ(season.GetDriverPoints(a.driver), 0);
    EXPECT_EQ(season.GetDriverValue(a.driver), 0);
    EXPECT_EQ(season.GetDriverStanding(a.driver), Championship::notRanked);
    EXPECT_EQ(season.GetTeamStanding(a.team), 0);
    EXPECT_EQ(season.GetTeamAtStanding(0), noName) << "no team has entered";

    race({d}, {{"d3", 4}});
    EXPECT_TRUE(season.HasDriverInRound(0, c.driver));
    EXPECT_FALSE(season.HasDriverInRound(0, a.driver));
    EXPECT_EQ(season.GetFinishPosition(0, a.driver), 4) << "that of entry 0";
    EXPECT_EQ(season.GetNumDrivers(), 1);
    EXPECT_EQ(season.GetTeamStanding(d.team), 0);
    EXPECT_EQ(season.GetTeamStanding(a.team), Championship::notRanked);
}

TEST_F(ChampionshipTest, RecordsNothingThatHasNoPlace) {
    season.SetRoundEntries(std::array{a, b});
    season.SetGridPosition(b.driver, 1);
    const std::string before = image();
    struct Case {
        const char* line;
        std::function<void()> call;
    };
    const Case cases[] = {
        {"d21 is not recorded: no place in the tables", [&] { season.AddResult(named("d21"), 0, {}); }},
        {"#00000007 is not recorded: no place in the tables", [&] { season.SetDriverValue({7}, 1); }},
        {"d2 is not recorded: no entry in this round", [&] { season.AddResult(c.driver, 0, {}); }},
        {"d2 is not recorded: no entry in this round", [&] { season.SetGridPosition(c.driver, 5); }},
        {"d0 is not recorded: no such position", [&] { season.AddResult(a.driver, 20, {}); }},
        {"d0 is not recorded: no such position", [&] { season.SetGridPosition(a.driver, -1); }},
    };
    for (const Case& refusal : cases) {
        EXPECT_EQ(printed(refusal.call), std::string("Championship: ") + refusal.line + "\n");
        EXPECT_EQ(image(), before) << refusal.line;
    }
    EXPECT_EQ(season.GetDriverPoints(named("d21")), 0);
    EXPECT_EQ(season.GetDriverStanding(named("d21")), 100);
    EXPECT_EQ(season.GetTeamPoints(named("t10")), 0);
    EXPECT_EQ(season.GetTeamStanding(named("t10")), 100);
}

TEST_F(ChampionshipTest, TakesTheEntriesThatHaveAPlace) {
    std::array<ChampionshipEntry, 22> list;
    for (int i = 0; i < 22; ++i)
        list[i] = {g_Drivers[21 - i].name.hash(), named("t0")};
    list[1].team = named("t10");
    EXPECT_EQ(printed([&] { season.SetRoundEntries(list); }),
              "Championship: what follows entry 20 is not recorded: no place in the tables\n"
              "Championship: d21 is not recorded: no place in the tables\n"
              "Championship: t10 is not recorded: no place in the tables\n");
    EXPECT_EQ(season.GetNumDrivers(), 19);
    EXPECT_EQ(season.GetNumTeams(), 1);

    // The driver scores without his team.
    EXPECT_EQ(printed([&] { season.AddResult(named("d20"), 0, {}); }),
              "Championship: t10 is not recorded: no place in the tables\n");
    EXPECT_EQ(season.GetDriverPoints(named("d20")), 10);
}

TEST_F(ChampionshipTest, FindsItsEntriesAgainWhenTheyChange) {
    season.SetRoundEntries(std::array{a, b});
    season.SetGridPosition(b.driver, 1);
    season.SetRoundEntries(std::array{b, a});
    season.AddResult(b.driver, 4, {});
    EXPECT_EQ(season.GetFinishPosition(0, b.driver), 4);
    EXPECT_EQ(season.GetFinishPosition(0, a.driver), 0);
}

TEST_F(ChampionshipTest, EndsAfterEighteenRounds) {
    for (int round = 0; round < 18; ++round)
        race({a, b}, {{"d0", 0}, {"d1", 1}});
    const std::string before = image();
    const std::string line = "Championship: round 19 is not recorded: no place in the tables\n";
    EXPECT_EQ(printed([&] { season.SetRoundEntries(std::array{b, a}); }), line);
    EXPECT_EQ(printed([&] { season.AddResult(a.driver, 0, {}); }), line);
    EXPECT_EQ(printed([&] { season.SetFastestLap({80, a.driver}); }), line);
    EXPECT_EQ(printed([&] { season.EndRound(); }), line);
    EXPECT_EQ(image(), before);
    EXPECT_EQ(season.GetDriverPoints(a.driver), 180);

    std::string stored = before;
    stored.back() = 5;  // somebody's last look-up
    InputMem stream(stored.data(), int(stored.size()));
    EXPECT_TRUE(season.ReadImage(stream));
    EXPECT_EQ(image(), before);
}

TEST_F(ChampionshipTest, RefusesDamagedImages) {
    race({a, b}, {{"d0", 0}, {"d1", 1}});
    const std::string good = image();
    struct Case {
        size_t offset;
        char value;
        const char* fault;
    };
    for (const Case& damage : {Case{8, 19, "more than 18 rounds"},
                               {12, 22, "more than 21 drivers"},
                               {16, 11, "more than 10 teams"},
                               {21, 'x', "a driver who is unknown or listed twice"},
                               {12, 3, "a driver who is unknown or listed twice"},
                               {105, 'x', "a team that is unknown or listed twice"},
                               {3559, 20, "a grid position after the 20th"},
                               {3560, -1, "a finishing position after the 20th"},
                               {std::string::npos, 0, "the image is too short"}}) {
        SCOPED_TRACE(damage.fault);
        std::string stored = good;
        if (damage.offset < stored.size())
            stored[damage.offset] = damage.value;
        else
            stored.pop_back();

        InputMem stream(stored.data(), int(stored.size()));
        const std::string line = printed([&] { EXPECT_FALSE(season.ReadImage(stream)); });
        EXPECT_TRUE(line.ends_with(std::string(": the standings are refused: ") + damage.fault + "\n"))
            << line;
        EXPECT_EQ(image(), good);
    }
}

}  // namespace
}  // namespace corvanta
