#include "game/game_factory.h"
#include "database/track.h"

#include <gtest/gtest.h>

#include "core/memory/memory.h"
#include "database/game_config.h"
#include "game/current_game.h"
#include "game/frame_loop.h"
#include "platform/testing.h"
#include "session/race_session.h"
#include "tests/support/console.h"
#include "tests/support/sample_game.h"
#include "world/component_registry.h"

namespace corvanta {
namespace {

using namespace sample_game;

class GameFactoryTest : public ::testing::Test {
protected:
    void SetUp() override { Start(); }
    void TearDown() override { DestroyCurrentGame(); }

    static bool nothingRuns() { return !Server::current && !RaceSession::current && !UpdateGame(1); }
};

TEST_F(GameFactoryTest, WhatCannotBePlayedLeavesNoGameAndTheNextOneStartsWell) {
    const struct {
        const char *script, *line;
    } cases[] = {
        {"j4exec.create_game(game.mode_tutorial) j4exec.create_game(99) j4exec.tutorial()", ""},
        {"j4exec.ShutDownGame() j4exec.ShutDownGame()", ""},
        {"j4exec.create_game(game.mode_spectator)", "no cars on the grid"},
    };
    for (const auto& [script, line] : cases) {
        const std::string said = printed([&] { EXPECT_EQ(Script(script), ""); });
        EXPECT_TRUE(*line ? said.find(line) != said.npos : said.empty()) << script << ": " << said;
        EXPECT_TRUE(nothingRuns()) << script;
    }

    Create(GameKind::Custom1P);
    g_ServerOptions.track = StringRef("nowhere").hash();
    EXPECT_NE(printed([] { CreateGame(GameKind::Custom1P); }).find("no track"), std::string::npos);
    EXPECT_TRUE(nothingRuns());

    g_Tracks[1].model = "tracks/missing/missing";
    Script(
        "game.track(2) j4exec.set_options_from_fe() j4exec.create_game(game.mode_spectator) game.track(1)");
    EXPECT_TRUE(nothingRuns());

    EXPECT_EQ(Create(GameKind::Custom1P).State(), ModeState::Running);
    EXPECT_TRUE(Frames(3));
}

TEST_F(GameFactoryTest, StrangersOnTheGridAreReplacedAlikeInTheRaceAndInItsScene) {
    Script("game.entrantcount(3) game.grid(2, 'nobody', 'noteam')");
    const RaceWorld& world = Create(GameKind::Custom1P).World();
    const RaceEntry& entry = RaceSession::current->entries[1];
    ASSERT_TRUE(entry.driver && entry.team);
    EXPECT_EQ(StringRef(entry.driver->name), world.cars[1]->GetDriverName());
    EXPECT_EQ(entry.team, world.cars[1]->team);
}

TEST_F(GameFactoryTest, APendingSaveIsUsedUpOnlyByTheRowAndKindThatItIsFor) {
    const char rubbish[600] = "no replay";
    GameConfig::setBufferedGame(rubbish, sizeof rubbish, int(GameKind::Custom1P), true);
    Script(
        "j4exec.load_game(game.mode_custom_race_1p) j4exec.load_replay(game.mode_spectator) "
        "j4exec.load_replay()");
    EXPECT_NE(GameConfig::getBufferedGameStream(), nullptr);

    Script("j4exec.load_replay(game.mode_custom_race_1p)");
    EXPECT_EQ(GameConfig::getBufferedGameStream(), nullptr);
    EXPECT_TRUE(nothingRuns());
}

TEST_F(GameFactoryTest, AWholeGameInOneCallReturnsWhenItEnds) {
    platform::testing::runScript("20 pad0 tap cross");
    Script("j4exec.set_options_from_fe()");
    RunGameLoop(GameKind::Demonstration);
    EXPECT_TRUE(nothingRuns());
}

// The games end in all states, and every other one is not ended but replaced.
TEST_F(GameFactoryTest, TenGamesLeaveNoMoreBehindThanTwo) {
    const struct {
        GameKind kind;
        void (*leave)(Server&);
    } games[] = {
        {GameKind::Arcade1PSeason, [](Server& mode) { mode.Stop(); }},  // its results are kept
        {GameKind::Spectator, [](Server&) {}},
        {GameKind::Custom1P, [](Server& mode) { mode.HandleEvent(ModeEvent::Replay); }},
        {GameKind::Custom1P, [](Server& mode) { mode.HandleEvent(ModeEvent::Restart); }},
        {GameKind::Arcade1P, [](Server& mode) { mode.Pause(); }},
        {GameKind::Demonstration, [](Server& mode) { mode.End(); }},
        {GameKind::Custom1P, [](Server& mode) { mode.Finish(); }},
        {GameKind::Arcade1P, [](Server& mode) { mode.HandleEvent(ModeEvent::Restart); }},
        {GameKind::Spectator, [](Server& mode) { mode.HandleEvent(ModeEvent::Replay); }},
        {GameKind::Custom1P, [](Server& mode) { mode.HandleEvent(ModeEvent::Quit); }},
    };
    std::vector<std::tuple<int, size_t, size_t>> left;
    for (size_t i = 0; i < std::size(games); i++) {
        Server& mode = Create(games[i].kind);
        Frames(2);
        Steps(100);
        games[i].leave(mode);
        Frames(3);
        if (i == 1 || i == 9) {
            left.reserve(2);
            DestroyCurrentGame();
            const int bytes = Memory::GetUsedBytes();
            const size_t blocks = std::ranges::count(printed(DataRegistry::Report), '\n');
            left.emplace_back(bytes, blocks, ComponentRegistry::instance().Components().size());
        }
    }
    EXPECT_EQ(left[0], left[1]);
}

}  // namespace
}  // namespace corvanta
