#include "game/lua_game_config.h"
#include "database/track.h"

#include <gtest/gtest.h>

#include "core/iop/iop.h"
#include "database/championship.h"
#include "database/options_output.h"
#include "devices/input_device.h"
#include "game/online/lua_network_config.h"
#include "platform/iop/driver.h"
#include "session/race_session.h"
#include "tests/support/lua_script.h"
#include "tests/support/text_files.h"
#include "ui/widgets/point.h"

namespace corvanta {
namespace {

class LuaGameTest : public LuaTest {
protected:
    LuaGameConfig& game = (LuaGameConfig::registerLua(script.L), *LuaGameConfig::instance());
};

TEST_F(LuaGameTest, KeepsSettingsApartByPlayer) {
    script(
        "game.playercurrent(2) game.gearbox(game.gearsmanual) game.playerdriver('ash') "
        "game.playerteam('rapid')"
        "game.controllerconfig(game.logitecha, 5)");
    EXPECT_EQ(game.options.gearbox[1], 1);
    EXPECT_STREQ(game.players[1].driver.text, "ash");
    EXPECT_STREQ(game.players[1].team.text, "rapid");
    EXPECT_EQ(game.profile.controllers[1].kinds[1].configuration, 5);
    expect({
        {"game.gearbox(), game.playerdriver(), game.controllerconfig(1)", "1 ash 5"},
        {"game.playercurrent(1) return game.gearbox(), game.controllerconfig(1)", "0 0"},
    });
}

TEST_F(LuaGameTest, IgnoresCallsWithAWrongNumberOfArguments) {
    script("game.lapcount(50)");
    expect({
        {"game.lapcount(1, 2)", ""},
        {"game.rules()", ""},
        {"game.rules(1, true, true)", ""},
        {"game.grid(1, 'ash')", ""},
        {"game.ifDefined_MASTER(1)", ""},
        {"game.ifDefined_MASTER(), game.ifDefined_DEBUG()", "true false"},
        {"game:lapcount()", "test:1: calling 'lapcount' on bad self (number expected, got userdata)"},
        {"game.lapcount 'many'", "test:1: bad argument #1 to 'lapcount' (number expected, got string)"},
        {"game.lapcount()", "50"},
        {"game.difficulty(-1) return game.difficulty()", "1"},
        {"game.lapcount(4294967295) return game.lapcount()", "4294967295"},
        {"game.volumesfx(0/0) return game.volumesfx()", "0"},
        {"game.net_available(), game.is_profile_loaded()", "true false"},
        {"game.IsDemoEnd()", "false"},
        {"game.IsDemoEnd(1) return game.IsDemoEnd()", "true"},
    });
}

TEST_F(LuaGameTest, MakesANewVolumeHeardAtOnce) {
    static struct : OptionsOutput {
        void setGroupVolumes(const GroupVolumes& levels) override { volumes = levels; }
        GroupVolumes volumes;
    } output;
    OptionsOutput::setCurrent(output);
    script("game.volumemusic(0.25)");
    EXPECT_EQ(output.volumes.music, 0.25f);
}

TEST_F(LuaGameTest, KnowsWhetherThereIsANetworkAdapter) {
    platform::iop::registerDriver({"dev9.irx", [](std::span<const char* const>) { return 1; }});
    expect({{"game.net_available()", "true"}});
    g_IOP.load("dev9.irx");
    expect({{"game.net_available()", "false"}});
}

TEST_F(LuaGameTest, TellsOfTheDatabases) {
    const TextFiles files{
        {"Drivers/ash.xml",
         "<driver name=\"ash\">\n<surname>Ash</surname>\n<country>Utopia</country>\n</driver>\n"},
        {"Countries/Utopia.xml",
         "<country name=\"Utopia\">\n<nationality>Utopian</nationality>\n</country>\n"},
        {"Teams/rapid.xml",
         "<team name=\"rapid\">\n<testdrivers>elm,oak</testdrivers>\n"
         "<wheel_vendor>1</wheel_vendor>\n</team>\n"}};
    expect({
        {"game.driverinfo(), game.teaminfo(), game.trackinfo()", "0 0 0"},
        {"game.driverinfo(1), game.teaminfo(1), game.trackinfo(1)", "nil nil nil"},
    });
    g_Drivers.Add("ash");
    g_Teams.Add("rapid");
    g_Tracks.Add("loop");
    g_Tracks.Add("ring");
    expect({
        {"game.driverinfo(1).surname, game.driverinfo('ASH').nationality", "Ash Utopian"},
        {"game.driverinfo(0), game.driverinfo(2), game.driverinfo('birch')", "nil nil nil"},
        {"game.teaminfo(1).tyres, game.teaminfo('rapid').testdrivers[2]", "Lumo oak"},
        {"game.trackinfo(2).name, game.trackinfo(2).length", "ring 0.000"},
        {"game.trackinfo(3).name, game.trackinfo(-1).name", "loop loop"},
        {"game.track 'RING' return game.track()", "2"},
        {"game.track '1' return game.track()", "2"},
    });
}

TEST_F(LuaGameTest, KnowsThePlayersPlaceInTheSeason) {
    for (const StringRef driver : {"ash", "birch"})
        g_Drivers.Add(driver);
    g_Teams.Add("rapid");
    g_Teams[0].driver1 = "birch";
    g_Teams[0].driver2 = "ash";
    const HString drivers[] = {g_Drivers[0].name.hash()};
    g_Championship.SetInitialOrder(drivers, {});

    script("game.playerdriver 'ash'");
    const auto position = [&](int mode) {
        return script("game.gamemode(" + std::to_string(mode) + ") return game.season_position()");
    };
    EXPECT_EQ(position(0), "20");
    EXPECT_EQ(position(2), "2");
    EXPECT_EQ(position(7), "1");
    script("game.playerdriver 'birch'");
    EXPECT_EQ(game.arcadeSeason.playerDriver, 1);
    EXPECT_EQ(position(2), "1");
    EXPECT_EQ(position(7), "101");
    script("game.playerdriver 'elm'");
    EXPECT_EQ(position(2), "20");
}

TEST_F(LuaGameTest, GivesControllersToPlayersOfARace) {
    struct Device : InputDevice {
        using InputDevice::InputDevice;
    };
    const Device wheel("Momo", "wheel(0/0)"), pad("Korvex 2", "pad(1/0)"), other("Broom", "pad(0/0)");
    const char* const choose = "game.controllerport(1, 'wheel(0/0)') return game.controllerport(1)";
    expect({
        {"table.concat(game.controllers(), ' ')", "wheel(0/0) pad(0/0) pad(1/0)"},
        {"game.controllers(1)", ""},
        {choose, ""},
        {"game.pausepad()", ""},
        {"game.start_Podium()", ""},
    });

    new RaceSession(ClientOptions());
    game.profile.controllers[0].kinds[1].configuration = 3;
    expect({
        {"game.controllerport(1), game.controllerport(2)", "pad(0/0) pad(1/0)"},
        {"game.controllerport(3)", ""},
        {"game.controllerport(5)", ""},
        {choose, "wheel(0/0)"},
        {"game.controllerport(1, 'pad(0/0)') return game.controllerport(1)", "wheel(0/0)"},
        {"game.controllerport(1, 'wheel(1/0)') return game.controllerport(1)", "wheel(0/0)"},
        {"game.controllercurrent() == game.logitecha", "true"},
        {"game.pausepad()", "nil"},
    });
    EXPECT_EQ(RaceSession::current->options.players[0].kind, 1u);
    EXPECT_EQ(RaceSession::current->options.players[0].configuration, 3u);

    RaceSession::current->entries.emplace_back();
    expect({{"game.pausepad() == game.wheel1", "true"}});
    script("game.shutdowngame()");
    EXPECT_EQ(RaceSession::current, nullptr);
}

TEST_F(LuaGameTest, IsOneObjectForAllStates) {
    LuaNetworkConfig::registerLua(script.L);
    script("game.lapcount(7) net.maxplayers(8)");
    LuaScript other;
    LuaGameConfig::registerLua(other.L);
    LuaNetworkConfig::registerLua(other.L);
    EXPECT_EQ(other("game.lapcount(), net.maxplayers()"), "7 8");
    EXPECT_EQ(other("game.screenshift() == point()"), "true");
}

}  // namespace
}  // namespace corvanta
