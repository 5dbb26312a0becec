// The sample disc's menus, as a player uses them.

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

#include "core/lua/lua_host.h"
#include "core/memory/memory.h"
#include "database/game_config.h"
#include "frontend/graph/frontend_lua.h"
#include "game/current_game.h"
#include "game/j4_frontend.h"
#include "platform/testing.h"
#include "race/car/car_logic.h"
#include "race/race_world.h"
#include "tests/support/console.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"
#include "ui/draw/time_texts.h"
#include "ui/lua_localised.h"

namespace corvanta {
namespace {

using namespace sample_game;

class MenusTest : public ::testing::Test {
protected:
    void SetUp() override {
        Start();
        Script("game.playerdriver('ashgrove') game.playerteam('aldermor')");
    }
    void TearDown() override {
        J4Frontend::self()->remove("pause");
        DestroyCurrentGame();
        CloseMenus();
        Act("pad1 pull");
        Script("game.playercount(1)");
    }

    static GameConfig& game() { return *GameConfig::current; }

    static Server& race() {
        CloseMenus();
        Server& mode = Create(GameKind(game().gameMode));
        J4Frontend::self()->load("Frontend/Graphs/pause.grf");
        J4Frontend::self()->activate("pause", "");
        Frames(20);
        return mode;
    }

    // On a split screen, with a pad each.
    static Server& raceOfTwo(const std::string& kind = "custom_race_2p") {
        Act("pad1 plug analogue");
        OpenMenus("main");
        Script("secondPlayer() game.gamemode(game.mode_" + kind + ")");
        Server& mode = race();
        Steps(700);
        return mode;
    }

    static platform::testing::Frame look(bool (*pass)(int) = MenuFrames) {
        SetVideo(Video::Pictures);
        pass(3);
        SetVideo(Video::Blind);
        return platform::testing::frame();
    }

    // The pixels whose colour passes `isIt`, in percent of a part of the picture.
    static int share(const platform::testing::Frame& frame, platform::testing::PixelRectangle part,
                     auto isIt) {
        u32 count = 0;
        for (u32 y = part.y; y < part.y + part.height; y++)
            for (u32 x = part.x; x < part.x + part.width; x++)
                count += isIt(frame.at(x, y) & 255, frame.at(x, y) >> 8 & 255, frame.at(x, y) >> 16 & 255);
        return int(100 * count / (part.width * part.height));
    }

    static f32 loudness(int frames) {
        platform::testing::soundHeard();
        MenuFrames(frames);
        const std::vector<f32> samples = platform::testing::soundHeard();
        return std::sqrt(std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0f) /
                         f32(samples.size()));
    }
};

TEST_F(MenusTest, StartTheRaceThatWasChosen) {
    OpenMenus("main");
    Press("cross down down cross up cross");        // the last driver
    Press("down cross down cross");                 // the second circuit
    Press("down right down left down right down");  // laps, weather, difficulty
    Press("down cross");
    EXPECT_FALSE(MenuFrames(1));

    const ServerOptions& options = race().Options();
    const ServerOptions::Entry& car = options.drivers[options.playerControlled[0]];
    EXPECT_EQ(car.driver, StringRef("valkonen").hash());
    EXPECT_EQ(car.team, StringRef("jorvale").hash());
    EXPECT_EQ(options.track, StringRef("wattle").hash());
    EXPECT_EQ(options.laps, 4);
    EXPECT_EQ(options.climate, 0);
    EXPECT_EQ(options.difficulty, 2u);
}

TEST_F(MenusTest, HaveAllTextsAndRoomForThemInBothLanguages) {
    const auto walk = [](int rows) {
        for (int row = 0; row < rows; row++)
            Press(row < 11 ? "right right right down" : "down");
    };
    for (const int language : {0, 2}) {
        Console console;
        Script("game.language(" + std::to_string(language) + ") game.gamemode(game.mode_custom_race_1p)");
        for (const char* const node : {"title", "main", "race", "team", "driver", "track", "credits"}) {
            OpenMenus(node);
            walk(20);
        }
        OpenMenus("options");
        Press("cross cross triangle down down");  // the keyboard; and past the language
        walk(3);
        for (int page = 1; page < 6; page++) {
            Press("triangle down cross");
            walk(11);
        }
        EXPECT_EQ(LuaLocalised::get()->activeLanguage(), language);

        Script("game.gamemode(game.mode_arcade_1p)");
        race();
        Steps(100);
        Press("start up cross down cross cross");
        J4Frontend::self()->remove("pause");
        DestroyCurrentGame();

        const std::string text = console.text();
        EXPECT_NE(text.find("screen pause/results"), std::string::npos);
        for (const char* const fault : {"untranslated", "too wide", "all out", "is missing", "there is no"})
            EXPECT_EQ(text.find(fault), std::string::npos) << text;
    }
}

TEST_F(MenusTest, RepeatAHeldDirectionAfterADelay) {
    OpenMenus("race");
    Press("down down down down");
    Act("pad0 press right");
    MenuFrames(18);
    EXPECT_EQ(game().lapCount, 4);
    MenuFrames(32);
    EXPECT_NEAR(game().lapCount, 9, 1);
}

TEST_F(MenusTest, TakeTheNameFromThePadAndFromAKeyboard) {
    OpenMenus("options");
    Press("cross cross down down cross left cross l1 cross square start");
    EXPECT_STREQ(game().profile.playerName, "BA");

    Act("keyboard plug");
    MenuFrames(20);
    const char *const enter = "keyboard down 40\n2 keyboard up 40", *const backspace =
                                                                        "keyboard down 42\n2 keyboard up 42";
    for (const char* const action : {enter, backspace, "keyboard type \"ea 7\"", enter}) {
        Act(action);
        MenuFrames(40);
    }
    EXPECT_STREQ(game().profile.playerName, "Bea 7");
}

TEST_F(MenusTest, ChangeTheMusicsVolumeAndStopItForTheRace) {
    OpenMenus("options");
    Press("down down down cross down left left left left");
    const f32 quiet = loudness(100);
    Press("right right right right right right right right right");
    EXPECT_GT(quiet, 0);
    EXPECT_GT(loudness(100), 4 * quiet);

    CloseMenus();
    platform::testing::mixSeconds(2);
    EXPECT_TRUE(
        std::ranges::all_of(platform::testing::mixSeconds(0.1f), [](f32 sample) { return sample == 0; }));
}

TEST_F(MenusTest, TakeAPartOfTheHudOutOfTheNextRace) {
    constexpr platform::testing::PixelRectangle lapCounter{228, 24, 56, 14};
    const auto isWhite = [](u32 r, u32 g, u32 b) { return std::min({r, g, b}) > 215; };
    OpenMenus("options");
    race();
    Frames(100);
    const int with = share(look(Frames), lapCounter, isWhite);
    TearDown();

    OpenMenus("options");
    Press("up cross down down right");
    race();
    Frames(100);
    EXPECT_GT(with, share(look(Frames), lapCounter, isWhite) + 30);
}

TEST_F(MenusTest, ShowTheCarOfTheTeamUnderTheCursor) {
    constexpr platform::testing::PixelRectangle studio{320, 120, 130, 80};
    const auto isRed = [](u32 r, u32 g, u32 b) { return r > 120 && r > 3 * g && r > 2 * b; };
    const auto isYellow = [](u32 r, u32 g, u32 b) { return r > 120 && 4 * g > 3 * r && r > 2 * b; };
    OpenMenus("team");
    EXPECT_GE(share(look(), studio, isRed), 5);
    Press("down down down down");
    const auto estavel = look();
    EXPECT_GE(share(estavel, studio, isYellow), 5);
    EXPECT_LE(share(estavel, studio, isRed), 1);
}

TEST_F(MenusTest, PauseContinueAndRestartARace) {
    OpenMenus("main");
    Server& mode = race();
    const CarLogic& rival = *mode.World().cars[1];
    const v4f grid = rival.Position();
    Steps(700);
    Press("start");
    EXPECT_EQ(mode.State(), ModeState::Paused);
    Press("start");
    EXPECT_EQ(mode.State(), ModeState::Running);
    EXPECT_GT(length(rival.Position() - grid), 50);

    Press("start down cross");
    EXPECT_FALSE(mode.IsLive());
    Press("start down cross");
    EXPECT_TRUE(mode.IsLive());
    Press("cross");
    Steps(100);
    Press("start down down cross cross");  // the answer is "No"
    EXPECT_EQ(mode.State(), ModeState::Paused);
    Press("cross down cross");
    EXPECT_EQ(mode.State(), ModeState::Running);
    EXPECT_LT(length(rival.Position() - grid), 1);
}

TEST_F(MenusTest, ShowTheResultsOfARaceThatRanToItsEndInSilence) {
    Script(
        "game.gamemode(game.mode_custom_race_1p) game.lapcount(1) game.entrantcount(2) "
        "j4exec.set_options_from_fe()");
    g_ServerOptions.forceAIControl = true;
    Script(
        "j4exec.create_game(game.gamemode()) j4frontend.load('Frontend/Graphs/pause.grf') "
        "j4frontend.activate('pause')");
    Frames(20);
    Steps(7000);
    Console console;
    for (int tries = 0; tries < 40 && Server::current->State() != ModeState::Ended; tries++)
        Press("cross");
    Press("left left left left left left");
    EXPECT_NE(console.text().find("screen pause/results\nresults: 2 rows\n"), std::string::npos);
    loudness(100);
    EXPECT_LT(loudness(10), 0.001f);
}

TEST_F(MenusTest, DontLetOnePlayersThrottleEndTheRaceWhileTheOthersPadIsOut) {
    Server& mode = raceOfTwo();
    const auto turn = [](const char* action) {
        Act(std::string("pad1 ") + action);
        Frames(40);
    };
    turn("pull");
    EXPECT_EQ(mode.State(), ModeState::Stopped);
    Press("cross cross cross cross");
    EXPECT_EQ(mode.State(), ModeState::Stopped);
    turn("plug analogue");
    EXPECT_EQ(mode.State(), ModeState::Running);

    turn("pull");
    Press("cross down cross");
    EXPECT_EQ(mode.State(), ModeState::Ended);
}

TEST_F(MenusTest, LetAPlayerWhoseControllerIsGoneGoOnWithAnother) {
    Act("pad1 plug analogue");
    Script("game.gamemode(game.mode_custom_race_1p)");
    Server& mode = race();
    Script("game.controllerport(1, 'pad(1/0)')");
    Steps(700);
    Act("pad1 pull");
    Frames(40);
    EXPECT_EQ(mode.State(), ModeState::Stopped);
    Press("cross");
    Frames(40);
    EXPECT_EQ(mode.State(), ModeState::Running);
}

TEST_F(MenusTest, SayWhoseControllerIsMissing) {
    const auto shown = [](const char* action) {
        Act(action);
        Frames(40);
        luaL_dostring(frontendLuaState(), "shown = ''");
        Frames(1);
        luaL_dostring(frontendLuaState(), "return shown");
        const std::string text = lua_tostring(frontendLuaState(), -1);
        lua_pop(frontendLuaState(), 1);
        return text.substr(0, text.find(':'));
    };
    const auto listen = [] {
        luaL_dostring(frontendLuaState(), R"(local paragraph = style.paragraph
            function style.paragraph(text, ...) shown = text return paragraph(text, ...) end)");
    };
    raceOfTwo();
    listen();
    EXPECT_EQ(shown("pad1 pull"), "Player 2");
    EXPECT_EQ(shown("pad0 pull"), "Player 1");
    EXPECT_EQ(shown("pad0 plug analogue"), "Player 2");
    EXPECT_EQ(shown("pad1 plug analogue"), "");
    DestroyCurrentGame();

    for (const auto& [inTurns, skips] : {std::pair{"hotseat", 1}, {"timeattack_multip", 2}}) {
        SCOPED_TRACE(inTurns);
        Script(std::string("game.gamemode(game.mode_") + inTurns + ")");
        Server& mode = race();
        listen();
        for (int skip = 0; skip < skips; skip++)  // a time attack's first skip leads to the first run
            mode.HandleEvent(ModeEvent::SkipTurn);
        Frames(20);
        EXPECT_EQ(shown("pad0 pull"), "Player 2");
        EXPECT_EQ(shown("pad0 plug analogue"), "");
        EXPECT_EQ(mode.State(), ModeState::Running);
        DestroyCurrentGame();
    }
}

TEST_F(MenusTest, TellEachOfTwoPlayersWhereHeStandsWhenOnlyTheSecondIsHome) {
    Server& mode = raceOfTwo();
    CarLogic& car = *mode.DriverAt(1)->ControlledCar();
    car.GotoLastLap();
    car.PlaceOnLine(mode.World().racingLine.Wrap(mode.World().trackData.finishPoint - 25));
    mode.DriverAt(1)->HandCarToAI();
    Steps(500);
    ASSERT_TRUE(car.HasFinished());

    Console console;
    Press("start up cross cross");  // the answer is "No"
    EXPECT_EQ(mode.State(), ModeState::Paused);
    Press("cross down cross");
    const std::string text = console.text();
    EXPECT_NE(text.find(" rows, Player 1: out    Player 2: P1\n"), std::string::npos) << text;
}

TEST_F(MenusTest, TellTheLoserOfADuelByATenthOfASecondThatHeIsSecond) {
    Server& mode = raceOfTwo("arcade_2p_duel");
    for (const int player : {0, 1}) {
        CarLogic& car = *mode.DriverAt(player)->ControlledCar();
        car.GotoLastLap();
        car.PlaceOnLine(mode.World().racingLine.Wrap(mode.World().trackData.finishPoint - 35 + 10 * player));
        mode.DriverAt(player)->HandCarToAI();
    }
    Console console;
    Steps(300);
    Frames(1700);  // the winner's banner goes by itself
    MenuFrames(100);
    const std::string text = console.text();
    EXPECT_NE(text.find(" rows, Player 1: P2    Player 2: P1\n"), std::string::npos) << text;
}

TEST_F(MenusTest, SoundOverThePausedRace) {
    OpenMenus("main");
    race();
    Press("start");
    Frames(100);
    platform::testing::soundHeard();
    Press("down");
    EXPECT_GT(std::ranges::max(platform::testing::soundHeard()), 0.01f);
}

TEST_F(MenusTest, WriteAllTimesInOneWay) {
    OpenMenus("main");
    lua_State* const L = frontendLuaState();
    const std::pair<f32, const char*> cases[] = {{3723.5f, "1:02:03.500"},
                                                 {83.0625f, "1:23.062"},
                                                 {60, "1:00.000"},
                                                 {5.5f, "5.500"},
                                                 {0.25f, "0.250"}};
    for (const auto& [seconds, text] : cases) {
        luaL_dostring(L, ("return style.time(" + std::to_string(WholeMilliseconds(seconds)) + ")").c_str());
        EXPECT_STREQ(lua_tostring(L, -1), text);
        lua_pop(L, 1);
    }
}

TEST_F(MenusTest, LeaveMemoryAsTheFirstRoundLeftIt) {
    const Console console;
    std::vector<int> used;
    used.reserve(20);
    for (int round = 0; round < 20; round++) {
        OpenMenus("main");
        Press("cross cross");
        race();
        Press("start");
        TearDown();
        used.push_back(Memory::GetUsedBytes());
    }
    EXPECT_EQ(used, std::vector(used.size(), used.front()));
}

}  // namespace
}  // namespace corvanta
