#include "database/game_config.h"
#include "database/track.h"

#include <gtest/gtest.h>

#include "core/data_registry.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

void addTracks(std::initializer_list<const char*> names) {
    const Console quiet;
    for (const char* const name : names)
        g_Tracks.Add(name);
}

TEST(GameConfig, PublishesItsSeasonWhichFollowsTheTrack) {
    GameConfig config;
    const ArcadeSeasonInfo* season;
    DataRegistry::Subscribe(StringRef("ArcadeSeasonInfo").hash(), &season);
    EXPECT_EQ(GameConfig::getTrack(0), nullptr);

    addTracks({"ashdene", "brackmoor", "minasaki"});
    struct Case {
        int asked, index;
    };
    for (const Case& c : {Case{2, 2}, {3, 0}, {1, 1}, {-1, 0}}) {
        SCOPED_TRACE(c.asked);
        config.setTrackIndex(c.asked);
        EXPECT_EQ(config.getTrackIndex(), c.index);
        EXPECT_EQ(season->round, u32(c.index));
        EXPECT_EQ(GameConfig::getTrack(c.asked), &g_Tracks[c.index]);
    }
    DataRegistry::Unsubscribe(config.arcadeSeasonKey, &season);
}

TEST(GameConfig, KnowsNoDriversAndTeamsOutOfRange) {
    g_Drivers.Add("ash");
    g_Teams.Add("rapid");
    EXPECT_EQ(GameConfig::getDriver(0), &g_Drivers[0]);
    EXPECT_EQ(GameConfig::getDriver(1), nullptr);
    EXPECT_EQ(GameConfig::getDriver(-1), nullptr);
    EXPECT_EQ(GameConfig::getTeam(0), GameConfig::findTeam("Rapid"));
    EXPECT_EQ(GameConfig::getTeam(1), nullptr);
}

TEST(GameConfig, FindsThePlayerAmongTheEntrants) {
    GameConfig config;
    config.players[1] = {"ash", "rapid"};
    config.setGridEntry(3, "ash", "swift");
    config.setGridEntry(7, "Ash", "RAPID");
    struct Case {
        int entrants, slot;
    };
    for (const Case& c : {Case{0, 0}, {7, 0}, {8, 7}, {1000, 7}}) {
        config.entrantCount = c.entrants;
        EXPECT_EQ(config.findPlayerGridSlot(1), c.slot) << c.entrants;
    }
    config.setGridEntry(7, "birch", "rapid");
    EXPECT_EQ(config.findPlayerGridSlot(1), 0);  // with 1,000 entrants
}

TEST(GameConfig, KeepsOneLoadedGameUntilItIsTaken) {
    char data[] = "race";
    GameConfig::setBufferedGame(data, 4, 7, true);
    data[0] = 'f';
    GameConfig::setBufferedGame("season", 6, 8, false);  // too early

    char read[8] = {};
    ASSERT_NE(GameConfig::getBufferedGameStream(), nullptr);
    EXPECT_EQ(GameConfig::getBufferedGameStream()->read(read, 8), 4);
    EXPECT_STREQ(read, "race");
    EXPECT_EQ(GameConfig::getBufferedGameMode(), 7);
    EXPECT_TRUE(GameConfig::isBufferedReplay());

    GameConfig::clearBufferedGame();
    EXPECT_EQ(GameConfig::getBufferedGameStream(), nullptr);
    EXPECT_EQ(GameConfig::getBufferedGameMode(), 0);
    EXPECT_TRUE(GameConfig::isBufferedReplay()) << "whoever took it may ask later";

    GameConfig::setBufferedGame(data, 0, 7, false);
    EXPECT_EQ(GameConfig::getBufferedGameMode(), 0);
}

TEST(GameConfig, SaysWhenALoadedGameHasNoRoom) {
    Console console;
    GameConfig::setBufferedGame("", 2000 * 1024 * 1024, 7, false);
    EXPECT_TRUE(console.text().ends_with("No room for a saved game of 2097152000 bytes\n"));
    EXPECT_EQ(GameConfig::getBufferedGameStream(), nullptr);
    EXPECT_EQ(GameConfig::getBufferedGameMode(), 0);
}

TEST(UserProfile, CutsLongNames) {
    UserProfile profile;
    profile.setPlayerName("Maximiliana Featherstonehaugh-Cholmondeley");
    EXPECT_STREQ(profile.playerName, "Maximiliana Featherstonehaugh-C");
    profile.setPlayerName("Max");
    EXPECT_STREQ(profile.playerName, "Max");
    EXPECT_EQ(profile.playerName[10], '\0');
}

TEST(UserProfile, BeginsWithoutLapRecords) {
    const UserProfile profile;
    const LapRecordTable& last = profile.bestLaps[17][2];
    EXPECT_EQ(last.count, 0u);
    EXPECT_EQ(last.records[9].team, StringRef("").hash());
    EXPECT_EQ(last.records[9].time, 9999999.0f);
}

}  // namespace
}  // namespace corvanta
