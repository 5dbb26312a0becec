#include "game/frontend_options.h"

#include <gtest/gtest.h>

#include <span>
#include <utility>
#include <vector>

#include "database/championship.h"
#include "database/game_config.h"
#include "devices/input_device.h"
#include "frontend/graph/fe_input_source.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

class FrontendOptionsTest : public ::testing::Test {
protected:
    void SetUp() override { sample_game::Start(); }

    static void setOptions(const std::string& settings) {
        ASSERT_EQ(sample_game::Script(settings + " j4exec.set_options_from_fe()"), "");
    }
    static HString playersDriver(int player) {
        return server.drivers[server.playerControlled[player]].driver;
    }

    static inline ServerOptions& server = g_ServerOptions;
};

TEST_F(FrontendOptionsTest, TheGridAndTheRulesComeFromGame) {
    setOptions(
        "game.difficulty(game.professional) game.failures(game.professional, true) game.track(3)"
        "game.grid(1, '', '') game.grid(2, 'wyre', '') net.taturnlimit(7)");
    EXPECT_EQ(server.carCount, 20);
    EXPECT_EQ(server.track, StringRef("minasaki").hash());
    EXPECT_EQ(server.playerControlled[0], 8);
    EXPECT_TRUE(server.drivers[8].playerDrives && !server.drivers[7].playerDrives);
    EXPECT_STREQ(server.drivers[19].carName, "car19");
    EXPECT_EQ(server.drivers[0].driver, g_Teams[0].driver1.hash());
    EXPECT_EQ(server.drivers[1].team, g_Teams.FindByDriver(StringRef("wyre").hash())->name.hash());
    EXPECT_TRUE(server.failures && server.engineHeating && !server.failuresRetire);
    EXPECT_EQ(g_TAOptions.turnLimit, 7u);

    setOptions("game.gamemode(game.mode_raceweekend_season) game.lapcount(0) game.entrantcount(4)");
    EXPECT_TRUE(server.failuresRetire);
    EXPECT_EQ(server.laps, 1);
    EXPECT_EQ(server.playerControlled[0], 0);
}

TEST_F(FrontendOptionsTest, EachPlayerGetsHisPadElseHisWheelElseTheFirstPad) {
    const InputDevice wheel("DrivingForce Pro", "wheel(1/0)"), stranger("Dance mat", "pad(2/0)");
    const InputDevice pad("Korvex 2", "pad(3/0)"), spareWheel("Momo", "wheel(3/0)");
    setOptions(
        "game.playercount(4) game.playercurrent(2) game.gearbox(game.gearsmanual)"
        "game.controllerconfig(game.logitechb, 3)");
    const ControllerEntry* const players = g_ClientOptions.players;
    EXPECT_EQ(players[1].device, wheel.id.hash());
    EXPECT_EQ(players[1].kind, 2u);
    EXPECT_EQ(players[1].configuration, 3u);
    EXPECT_FALSE(players[1].automaticGears);
    EXPECT_EQ(GameConfig::current->profile.controllers[1].current, 2);
    EXPECT_EQ(players[2].device, StringRef("pad(0/0)").hash());
    EXPECT_EQ(players[3].device, pad.id.hash());

    setOptions("game.gamemode(game.mode_arcade_2p)");
    EXPECT_TRUE(players[1].automaticGears);
}

TEST_F(FrontendOptionsTest, ThePadThatChoseAGameForOneDrivesIt) {
    const InputDevice first("Korvex 2", "pad(0/0)");
    InputDevice second("Korvex 2", "pad(1/0)");
    second.buttons = 1;
    readFrontendPort(1);
    const ControllerEntry& player = g_ClientOptions.players[0];
    setOptions("game.gamemode(game.mode_custom_race_1p)");
    EXPECT_EQ(player.device, second.id.hash());
    setOptions("game.gamemode(game.mode_custom_race_2p)");
    EXPECT_EQ(player.device, first.id.hash());
}

TEST_F(FrontendOptionsTest, ADocumentReplacesAllButTheFrameRateUnlessItIsMissing) {
    setOptions("");
    server.framerate = 60;
    LoadOptionsFile("nowhere");
    EXPECT_EQ(sample_game::Script("j4exec.set_options_from_xml()"), "");
    EXPECT_EQ(server.laps, 3);

    LoadOptionsFile("sample");
    EXPECT_EQ(server.laps, 5);
    EXPECT_EQ(server.framerate, 60);
    EXPECT_TRUE(server.drivers[server.playerControlled[0]].playerDrives);
}

TEST_F(FrontendOptionsTest, TheFirstGridOfASeasonIsInTheUsualOrderWithoutGaps) {
    setOptions("game.entrantcount(12)");
    const HString player = playersDriver(0);
    InitialiseSeasonTracking2004();
    SetGridWithLastRaceOrder();

    u32 before = 0;
    for (const ServerOptions::Entry& car : std::span(server.drivers, 12)) {
        const Driver* const driver = g_Drivers.Find(car.driver);
        ASSERT_NE(driver, nullptr);
        EXPECT_GT(driver->qualStartOrder2004, std::exchange(before, driver->qualStartOrder2004));
    }
    EXPECT_EQ(playersDriver(0), player);
    EXPECT_STREQ(server.drivers[server.playerControlled[0]].carName, "car08");
}

TEST_F(FrontendOptionsTest, LaterGridsFollowTheLastRaceWithNewcomersBehind) {
    setOptions("game.entrantcount(4)");
    const ServerOptions first = server;
    InitialiseSeasonTracking2004();
    std::vector<ChampionshipEntry> entries;
    for (const int slot : {1, 2, 3})
        entries.push_back({first.drivers[slot].driver, first.drivers[slot].team});
    g_Championship.SetRoundEntries(entries);
    g_Championship.StartRound();
    for (const int slot : {1, 2, 3})
        g_Championship.AddResult(first.drivers[slot].driver, 3 - slot, {});
    g_Championship.EndRound();

    SetGridWithLastRaceOrder();
    for (int slot = 0; slot < 4; slot++)
        EXPECT_EQ(server.drivers[slot].driver, first.drivers[3 - slot].driver) << slot;
    EXPECT_EQ(server.playerControlled[0], 3);
}

}  // namespace
}  // namespace corvanta
