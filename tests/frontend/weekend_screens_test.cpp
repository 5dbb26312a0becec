// The sample disc's screens of weekends, seasons and several players.

#include <gtest/gtest.h>

#include "core/thread.h"
#include "game/current_game.h"
#include "game/j4_frontend.h"
#include "modes/weekend/garage_mode.h"
#include "session/race_session.h"
#include "tests/support/console.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

class WeekendScreens : public ::testing::Test {
protected:
    void SetUp() override {
        Start();
        OpenMenus("main");
        CloseMenus();
        Script("game.racedistance(game.difficulty(), 1) game.fuelusage(game.difficulty(), true)");
    }
    void TearDown() override {
        J4Frontend::self()->remove("weekend");
        DestroyCurrentGame();
    }

    static void Open(GameKind kind) {
        Create(kind);
        J4Frontend::self()->load("Frontend/Graphs/weekend.grf");
        J4Frontend::self()->activate("weekend", "");
        Frames(40);
        Thread::Sleep(750);  // a garage takes no presses at first
        Frames(2);
    }
    static void Walk(int rows) {
        for (int row = 0; row < rows; row++)
            Press("right right right down");
    }
    static CarLogic& Car() { return GarageMode::Current()->PlayersCar(); }
    static const Viewport& Picture() { return RaceSession::current->GetView(0).viewport; }
};

TEST_F(WeekendScreens, HaveAllTextsAndRoomForThemInBothLanguages) {
    for (const int language : {0, 2}) {
        Console console;
        Script("game.language(" + std::to_string(language) + ") game.gamemode(game.mode_raceweekend)");
        for (const char* const node : {"race", "season", "players"}) {
            OpenMenus(node);
            Walk(12);
        }
        CloseMenus();

        Script(
            "game.track(1) game.racedistance(game.difficulty(), 1) game.fuelusage(game.difficulty(), true)");
        Open(GameKind::RaceWeekendSeason);
        Walk(6);
        Press("down cross");
        for (const int rows : {3, 3, 12, 11}) {
            Press("cross");
            Walk(rows);
            Press("triangle down");
        }
        Press("down triangle down down cross triangle down cross");  // all times, and the programme
        Walk(8);
        Press("up up cross");
        Walk(6);
        Press("triangle up up up cross");  // qualifying
        Walk(6);
        Press("cross up cross triangle up cross");
        TearDown();

        const std::string text = console.text();
        EXPECT_NE(text.find("screen weekend/strategy"), std::string::npos) << text;
        EXPECT_NE(text.find("session 5"), std::string::npos) << text;
        for (const char* const fault : {"untranslated", "too wide", "all out", "is missing", "there is no"})
            EXPECT_EQ(text.find(fault), std::string::npos) << text;
    }
}

TEST_F(WeekendScreens, BeginningWithTheRaceShowThePlanOfItsStopsFirst) {
    Script("game.gamemode(game.mode_raceweekend)");
    OpenMenus("race");
    Press("down right right");
    CloseMenus();
    Console console;
    Open(GameKind::RaceWeekend);
    EXPECT_NE(console.text().find("screen weekend/sessions"), std::string::npos);
    EXPECT_EQ(GarageMode::Current()->World().state.lightPhase, TrackState::noLights);
    Press("cross");
    EXPECT_EQ(GarageMode::Current()->Progress().session, Session::Race);

    Script("game.gamemode(game.mode_raceweekend)");
    TearDown();
    OpenMenus("race");
    Press("down left left");  // back to what the other tests expect
    CloseMenus();
}

TEST_F(WeekendScreens, KeepThePicturesProportionsAndGiveItTheScreenBack) {
    Open(GameKind::TestDrive);
    EXPECT_LT(Picture().width, 256);
    EXPECT_FLOAT_EQ(Picture().aspectScale, f32(Picture().width) / f32(Picture().height));
    Press("cross");
    EXPECT_EQ((std::array{Picture().width, Picture().height}), (std::array{512, 512}));
    EXPECT_EQ(Picture().aspectScale, 1);
}

TEST_F(WeekendScreens, TheGarageKeepsTheGearsInOrderAndCanUndoAVisit) {
    Open(GameKind::TestDrive);
    DriverSetup before, after;
    Car().dynamics.GetSetup(before);
    Press("down cross down down down cross up up up up");  // the top gear
    for (int step = 0; step < 15; step++)
        Press("right");
    Press("triangle triangle");
    Car().dynamics.GetSetup(after);
    EXPECT_NEAR(after.gearRatios[6], before.gearRatios[5] - 0.1f, 0.001f);
    EXPECT_EQ(after.wings[0], before.wings[0]);

    Press("cross down cross right triangle down down down cross triangle");
    Car().dynamics.GetSetup(before);
    EXPECT_EQ(before.wings[0], after.wings[0]);
}

}  // namespace
}  // namespace corvanta
