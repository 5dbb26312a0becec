#include "database/arcade_season.h"
#include "database/track.h"

#include <gtest/gtest.h>

#include "core/streams/memory_streams.h"
#include "database/game_config.h"
#include "tests/support/console.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

HString hashOf(const char* name) { return StringRef(name).hash(); }

// Eleven teams, t0 to t10, whose drivers are named after them: t3 has t3a and t3b. Only the second driver of
// t2 is t1b, too.
class ArcadeSeasonTest : public ::testing::Test {
protected:
    ArcadeSeasonTest() : files(teamFiles()) {
        const Console quiet;
        for (const char* const track : {"ashdene", "brackmoor", "minasaki"})
            g_Tracks.Add(track);
        for (int i = 0; i < 11; ++i) {
            const std::string team = "t" + std::to_string(i);
            g_Teams.Add(team.c_str());
            g_Drivers.Add((team + "a").c_str());
            g_Drivers.Add((team + "b").c_str());
        }
        g_Drivers.Add("reserve");
    }

    static std::map<std::string, std::string> teamFiles() {
        std::map<std::string, std::string> texts;
        for (int i = 0; i < 11; ++i) {
            const std::string team = "t" + std::to_string(i), second = i == 2 ? "t1b" : team + "b";
            texts["Teams/" + team + ".xml"] = "<team name=\"" + team + "\">\n<driver1>" + team +
                                              "a</driver1>\n<driver2>" + second + "</driver2>\n</team>\n";
        }
        return texts;
    }

    const TextFiles files;
    GameConfig config;
    ArcadeSeasonInfo& season = config.arcadeSeason;
};

TEST_F(ArcadeSeasonTest, AddsUpTheRacesSoFar) {
    const char* const results[3][ArcadeSeasonInfo::scoringPlaces] = {
        {"t5a", "t1b", "t0a", "t10a", "t3a", "t4a", "t6a", "t9b"},
        {"t1b", "t5a", "t0b", "reserve"},
        {"t9b"},
    };
    for (int race = 0; race < 3; ++race) {
        for (u32 place = 0; place < ArcadeSeasonInfo::scoringPlaces; ++place)
            season.results[race][place] = StringRef(results[race][place]).hash();
    }
    season.round = 1;

    const ArcadeRankTable table = season.BuildRankTable();
    EXPECT_EQ(table.count, 20u);
    const ArcadeRankRow best[] = {{hashOf("t1b"), 18}, {hashOf("t5a"), 18}, {hashOf("t0a"), 6},
                                  {hashOf("t0b"), 6},  {hashOf("t3a"), 4},  {hashOf("t4a"), 3},
                                  {hashOf("t6a"), 2},  {hashOf("t9b"), 1},  {hashOf("t1a"), 0}};
    for (size_t row = 0; row < std::size(best); ++row) {
        EXPECT_EQ(table.rows[row].driver, best[row].driver) << row;
        EXPECT_EQ(table.rows[row].points, best[row].points) << row;
    }

    season.round = 2;
    EXPECT_EQ(season.BuildRankTable().rows[2].driver, hashOf("t9b"));
}

TEST_F(ArcadeSeasonTest, GoesOnWithThePlayersDriver) {
    season.SetPlayerDriver("T4B");
    season.SetPlayerDriver("nobody");
    season.NextRound(config);
    EXPECT_EQ(config.getTrackIndex(), 1);
    EXPECT_STREQ(config.players[0].driver.text, "t4b");
    EXPECT_STREQ(config.players[0].team.text, "t4");

    season.SetPlayerDriver("reserve");
    season.NextRound(config);
    EXPECT_STREQ(config.players[0].driver.text, "reserve");
    EXPECT_STREQ(config.players[0].team.text, "");

    season.playerDriver = 1000;
    season.NextRound(config);  // after the last track comes the first
    EXPECT_EQ(config.getTrackIndex(), 0);
    EXPECT_EQ(season.round, 0u);
    EXPECT_STREQ(config.players[0].driver.text, "reserve");
}

TEST_F(ArcadeSeasonTest, TakesOnlyImagesOfSeasonsThatCanBe) {
    ArcadeSeasonInfo stored;
    stored.results[18][7] = hashOf("t1a");
    struct Case {
        u32 round;
        i32 driver;
        int bytes;
        const char* fault;
    };
    for (const Case& c : {Case{19, 3, 616, "a race after the 19th"},
                          {2, 23, 616, "a player's driver who doesn't exist"},
                          {2, -1, 616, "a player's driver who doesn't exist"},
                          {2, 3, 615, "the image is too short"},
                          {18, 22, 616, nullptr}}) {
        SCOPED_TRACE(c.fault ? c.fault : "sound");
        stored.round = c.round;
        stored.playerDriver = c.driver;
        char image[616];
        OutputMem output(image, sizeof image);
        stored.WriteImage(output);

        InputMem input(image, c.bytes);
        const std::string line = printed([&] { EXPECT_EQ(season.ReadImage(input), c.fault == nullptr); });
        EXPECT_EQ(season.round, c.fault ? 0 : c.round);
        const std::string end =
            c.fault ? std::string(": the arcade season is refused: ") + c.fault + "\n" : "";
        EXPECT_TRUE(line.ends_with(end)) << line;
    }
    EXPECT_EQ(season.results[18][7], hashOf("t1a"));
}

}  // namespace
}  // namespace corvanta
