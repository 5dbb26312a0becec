// The modes' screens as a player meets them.

#include <sstream>

#include "cars/car_model.h"
#include "core/memory/memory.h"
#include "database/country.h"
#include "database/driver.h"
#include "database/team.h"
#include "game/frontend_options.h"
#include "game/game_factory.h"
#include "modes/time_attack/time_attack_summary.h"
#include "modes/weekend/race_weekend.h"
#include "tests/hud/screens/screen_fixture.h"
#include "ui/draw/time_texts.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

using namespace sample_game;

template <class... Parts>
std::string joined(const Parts&... parts) {
    return (std::ostringstream() << ... << parts).str();
}

class Screens : public ScreenFixture {
protected:
    static constexpr int untilPrompt = 60;  // steps from the end of the driving

    static std::string NameOf(HString driver) { return g_Drivers.Find(driver)->name_tv.text; }
    static std::string NamesOf(const CarModel& car) {
        return std::string(car.driver->name_tv.text) + "|" + car.team->fullname.text;
    }

    static void OpenFor(GameKind kind, std::initializer_list<u8> slots) {
        Script("game.gamemode(" + std::to_string(int(kind)) + ") j4exec.set_options_from_fe()");
        g_ServerOptions.playerCount = u8(slots.size());
        std::ranges::copy(slots, g_ServerOptions.playerControlled);
        CreateGame(kind);
    }

    // The mode's own block, to be overwritten.
    static ResultsBlock& LiveResults() { return const_cast<ResultsBlock&>(*Subscription<ResultsBlock>()); }

    // Whether the light band behind the names is there.
    static bool HasBandAt(const platform::testing::Frame& frame, u32 x, u32 y) {
        return (frame.at(x, y) & 0xC0C0C0) == 0xC0C0C0;
    }
};

TEST_F(Screens, TheBoardOfAWatchedRaceTurnsItsPageByItselfAndAllocatesNothing) {
    Script("game.racedistance(game.difficulty(), 0.02)");
    Create(GameKind::Spectator);
    ASSERT_GE(UntilShown("raceResults", 150), 0);
    Frames(untilPrompt);
    EXPECT_TRUE(HasBandAt(Photograph("results"), 170, 175));
    const ResultsBlock results = Results();
    const auto row = [&](int i) {
        const f32 time = results.entries[i].time - (i ? results.entries[0].time : 0);
        return joined("|", i + 1, "|", NameOf(results.entries[i].driver), i ? "|+" : "|",
                      formatLapTime(time).text);
    };
    const auto page = [&](int first) {
        std::string text = "Great Britain|Race Classification after 1 Lap|Race Time";
        for (int i = first; i < first + 10; i++)
            text += row(i);
        return text + "|CONTINUE";
    };
    const FlatDrawing first = Seen();
    EXPECT_EQ(first.text(), page(0));
    for (int i = 0; i < 10; i++) {
        const int flag = Countries::Find(g_Drivers.Find(results.entries[i].driver)->country)->tvFlagID;
        const int tyres = g_Teams.Find(results.entries[i].team)->wheel_vendor;
        EXPECT_EQ(first.spriteAt(180, 175 + 21 * i)->texels.left, 16 * flag) << i;
        EXPECT_EQ(first.spriteAt(196, 175 + 21 * i)->texels.left, 16 * tyres) << i;
    }

    const u64 allocations = Memory::GetAllocationCount();
    Frames(100);
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);

    while (Mode().State() == ModeState::Running)
        Frames(1), Steps(9);
    Frames(1);
    EXPECT_EQ(Seen().text(), page(10));
}

TEST_F(Screens, TheBoardTellsLappedAndRetiredCarsAndBearsAnyCount) {
    Race(GameKind::Custom1P);
    DriveToTheFlag(1);
    ASSERT_GE(UntilShown("raceResults"), 0);
    ResultsBlock& results = LiveResults();
    for (RaceResultEntry& entry : results.entries)
        entry.laps = 50, entry.time = 4488.5f, entry.status = RaceResultEntry::Classified;
    results.entries[1].time += 75.25f;
    results.entries[6].driver = results.entries[6].team = noName;
    results.entries[7].laps = 49;
    results.entries[8].laps = 48;
    for (RaceResultEntry& entry : std::span(results.entries).subspan(9))
        entry.status = RaceResultEntry::Retired;
    results.count = 1000;

    Photograph("lapped");
    const FlatDrawing drawn = Seen();
    for (const std::string& part : {std::string("|1:14:48.500|2|"),
                                    {"|+1:15.250|3|"},
                                    {"|7|-|"},
                                    {"|1 LAP|9|"},
                                    "|2 LAPS|" + NameOf(results.entries[9].driver) + "|Not Classified"})
        EXPECT_TRUE(Says(drawn, part));

    // The second page has no place boxes at all, and still ends by itself.
    Frames(untilPrompt);
    Tap("cross");
    EXPECT_TRUE(Shows("raceResults"));
    Steps(30 * 50), Frames(40);
    EXPECT_EQ(Mode().State(), ModeState::Ended);
}

TEST_F(Screens, AnEmptyBoardEndsAtTheFirstConfirmAfterItsPromptAndSaysSoFromThenOn) {
    Create(GameKind::Custom1P);
    HandController pad("Korvex 2");
    const auto screen = Make("raceResults");
    const auto answer = [&] {
        screen->Update(MessageQueue::Sender(""));
        return MessageQueue::Receiver("").Receive(StringRef("raceResults").hash());
    };
    screen->Enter();
    EXPECT_EQ(answer(), 0);
    pad.Press(buttonCross);
    EXPECT_EQ(answer(), 0) << "it was meant for the throttle";
    Steps(untilPrompt);
    pad.Press(buttonCross);
    EXPECT_EQ(answer(), 1);
    pad.Hold(0);
    EXPECT_EQ(answer(), 1);
    screen->Enter();
    EXPECT_EQ(answer(), 0);
}

TEST_F(Screens, AnArcadeSeasonGoesFromResultsToStandingsAndAHeldThrottleSkipsNothing) {
    Race(GameKind::Arcade1PSeason);
    Act("pad0 press cross");
    Frames(5);
    DriveToTheFlag(2);
    ASSERT_GE(UntilShown("raceResults"), 0);
    Frames(100);
    EXPECT_TRUE(Says(Seen(), "|2|" + NameOf(PlayersCar().driverId) + "|"));
    Act("pad0 release cross");
    Frames(2);

    Tap("cross");
    EXPECT_TRUE(Shows("raceResults"));
    Tap("cross");
    ASSERT_TRUE(Shows("seasonPoints"));
    EXPECT_TRUE(HasBandAt(Photograph("season"), 136, 175));
    EXPECT_TRUE(Says(Seen(), "Arcade|Season Standings|1|" + NameOf(Results().entries[0].driver) +
                                 "|10 Pts|2|" + NameOf(PlayersCar().driverId) + "|8 Pts|"));
    Tap("cross");
    EXPECT_EQ(Mode().State(), ModeState::Finishing);
}

TEST_F(Screens, AWeekendGoesFromResultsThroughBothStandingsToThePodium) {
    InitialiseSeasonTracking2004();
    Script("localised.active(2)");
    Create(GameKind::RaceWeekendSeason);
    dynamic_cast<RaceWeekend&>(Mode()).Post(WeekendCommand::Race);
    ASSERT_GE(Driving([] { return PlayersCar().state.laps == 0; }, 40), 0);
    DriveToTheFlag(1);
    ASSERT_GE(UntilShown("raceResults"), 0);
    Frames(untilPrompt), Tap("cross"), Tap("cross");

    ASSERT_TRUE(Shows("driverPoints"));
    EXPECT_TRUE(HasBandAt(Photograph("drivers"), 378, 175 + 9 * 21)) << "the twentieth, on the right";
    EXPECT_TRUE(Says(Seen(), "Classement des pilotes|1|" + NameOf(PlayersCar().driverId) + "|10 Pts|2|"));
    Tap("cross");

    ASSERT_TRUE(Shows("teamPoints"));
    Photograph("teams");
    const Team& leading = *g_Teams.Find(g_Championship.GetTeamAtStanding(0));
    EXPECT_TRUE(Says(Seen(), joined("constructeurs|1|", leading.fullname.text, "|",
                                    g_Championship.GetTeamPoints(leading.name.hash()), " Pts|")));
    EXPECT_FALSE(Seen().line("11"));
    Tap("cross");
    EXPECT_TRUE(Shows("Podium") && SceneContext::current->RunningCeremony());
    Tap("cross");
    EXPECT_EQ(Mode().State(), ModeState::Finishing);
    Script("localised.active(0)");
}

TEST_F(Screens, ARetirementHasItsBannerInItsPlayersHalfUnlessTheGameIsPaused) {
    Act("pad1 plug analogue");
    Script("for _ = 1, 20 do j4frontend.end_frame() end");
    OpenFor(GameKind::Custom2P, {0, 1});
    Steps(400);
    Mode().RetireDriver("player1");
    Steps(250);
    const platform::testing::Frame frame = Photograph("retired");
    EXPECT_TRUE(HasBandAt(frame, 154, 366) && !HasBandAt(frame, 154, 110));
    EXPECT_EQ(Seen(1).text(), NamesOf(*Director(1).ControlledCar()) + "|Retired");

    Mode().Pause();
    EXPECT_FALSE(HasBandAt(Photograph("paused"), 154, 366));
    Tap("cross");
    EXPECT_EQ(Mode().DriverAt(1)->states.GetTopKey(), StringRef("retire").hash());
}

TEST_F(Screens, BannersHaveTheirTextsAndPlaces) {
    const struct {
        const char* state;
        int view, viewCount;
        const char* text;
        i32 x, y;
    } cases[] = {{"retire", 0, 1, "Retired", 50, 200},
                 {"disqual", 0, 2, "Disqualified", 50, 100},
                 {"gameOver", 1, 2, "Game Over|CONTINUE", 50, 356},
                 {"gameOverWait", 0, 1, "Game Over", 50, 200},
                 {"ArcadeWinner", 0, 1, "Winner|CONTINUE", 50, 100},
                 {"ArcadeWinner", 1, 2, "Winner|CONTINUE", 50, 356},
                 {"FlyingComplete", 0, 1, "Flying Lap Completed", 100, 200}};
    Create(GameKind::Custom1P);
    for (const auto& c : cases) {
        const auto banner =
            OverlayScreenFactory(Director(), StringRef(c.state).hash(), c.view, c.viewCount == 2);
        banner->Enter();
        Steps(untilPrompt);
        const FlatDrawing drawn = Drawn([&] { banner->Draw(0, 1); });
        EXPECT_EQ(drawn.text(), NamesOf(*Director().ControlledCar()) + "|" + c.text);
        EXPECT_EQ(drawn.sprites.at(0).place, (Rect{c.x, c.y, c.x + 108, c.y + 21})) << c.state;
    }
}

TEST_F(Screens, TheHotSeatShowsItsGridAndCountsDownToTheNextPlayer) {
    OpenFor(GameKind::Hotseat, {7, 2});
    Frames(2);
    Send(ModeEvent::SkipTurn);
    Send(ModeEvent::SkipTurn);
    ASSERT_GE(UntilShown("hotseatQRes", 10), 0);
    EXPECT_TRUE(HasBandAt(Photograph("hotseat_grid"), 170, 175));
    Frames(untilPrompt);
    EXPECT_TRUE(Says(Seen(), "Results|19|" + NameOf(World().GetCar(8)->driverId) + "|No Time Set|20|"));
    Tap("cross");

    ASSERT_GE(Driving([] { return Shows("hotseatRChange"); }, 300), 0);
    EXPECT_TRUE(HasBandAt(Photograph("hotseat_change"), 104, 290));
    const auto names = [](int player) {
        return joined("Player ", player, "|", Director().ControlledCar()->team->fullname.text, "|");
    };
    EXPECT_EQ(Seen().text(), names(1) + "Lose Control|4.3");
    Frames(250);
    EXPECT_EQ(Director().ControlledCar()->logic->carNumber, 3);
    EXPECT_EQ(Seen().text(), names(2) + "Take Control|4.3");

    Frames(250);
    Send(ModeEvent::SkipTurn);
    Frames(30);
    EXPECT_TRUE(Says(Seen(), names(1) + "Take Control|4."));
}

TEST_F(Screens, AReplaysCaptionFollowsTheDirectorWhomSelectTurnsOffAndOn) {
    Race(GameKind::Custom1P);
    Steps(1500);
    Frames(1);
    Send(ModeEvent::Replay);
    Photograph("replay");
    ASSERT_TRUE(Shows("Replay") && Director().AutoDirector().IsActive());

    const CarModel* const first = Director().ViewedCar();
    EXPECT_EQ(Seen().text(), NamesOf(*first));
    for (int frame = 0; frame < 1200 && Director().ViewedCar() == first; frame++)
        Frames(1);
    ASSERT_NE(Director().ViewedCar(), first);
    Tap("select");
    EXPECT_FALSE(Director().AutoDirector().IsActive());
    Frames(30);
    EXPECT_EQ(Seen().text(), NamesOf(*Director().ViewedCar()));
    Tap("select");
    EXPECT_TRUE(Director().AutoDirector().IsActive());

    Send(ModeEvent::StopReplay);
    Frames(2);
    EXPECT_FALSE(Director().AutoDirector().IsActive());
}

TEST_F(Screens, ATestDriveSucceedsOnlyWithATimeBelowItsTarget) {
    const std::tuple<f32, const char*, const char*> cases[] = {{89.5f, "Successful", "1:29.500"},
                                                               {90, "Unsuccessful", "1:30.000"},
                                                               {0, "Unsuccessful", "-:--.--"},
                                                               {LapRecord().time, "Unsuccessful", "-:--.--"}};
    Create(GameKind::Custom1P);
    World().state.referenceLap.lap = 90;
    Published<TimeAttackSummary> summary;
    const auto screen = Make("TestEnded");
    for (const auto& [time, verdict, shown] : cases) {
        summary.runs[0].time = time;
        screen->Enter();
        Steps(untilPrompt);
        EXPECT_EQ(Drawn([&] { screen->Draw(0, 1); }).text(),
                  joined("Great Britain|", verdict, " Test|", NamesOf(*Director().ControlledCar()), "|Time|",
                         shown, "|Target|1:30.000|CONTINUE"));
    }
}

}  // namespace
}  // namespace corvanta
