#include <gtest/gtest.h>

#include <random>

#include "database/arcade_season.h"
#include "database/game_config.h"
#include "game/current_game.h"
#include "game/frame_loop.h"
#include "modes/qualifying_table.h"
#include "modes/quick/arcade_1p.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/console.h"
#include "tests/support/published.h"
#include "tests/support/sample_game.h"
#include "tests/support/saved_bytes.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {
namespace {

using namespace sample_game;

using QuickModes = ModeFixture;

TEST_F(QuickModes, LeadFromThePlayersFlagToTheirEnd) {
    const struct {
        const char* name;
        GameKind kind;
        int place;
        const char* afterResults;
        ModeState end;
    } ways[] = {
        {"arcade race", GameKind::Arcade1P, 9, nullptr, ModeState::Finishing},
        {"eighth in a season", GameKind::Arcade1PSeason, 8, "seasonPoints", ModeState::Finishing},
        {"ninth in a season", GameKind::Arcade1PSeason, 9, "gameOver", ModeState::Finishing},
        {"custom race", GameKind::Custom1P, 3, nullptr, ModeState::Ended},
    };
    for (const auto& [name, kind, place, afterResults, end] : ways) {
        SCOPED_TRACE(name);
        Race(kind);
        DriveToTheFlag(place);
        ASSERT_EQ(Results().count, 20u);
        EXPECT_EQ(Results().entries[place - 1].driver, PlayersCar().GetDriverName().hash());
        EXPECT_NEAR(UntilShown("raceResults"), 3, 0.03f);
        EXPECT_EQ(Player().GetControlMode(), ControlMode::Results);
        EXPECT_EQ(World().state.startState, StartState::ResultsShown);
        EXPECT_FALSE(Mode().HasReplay());

        Answer();
        if (afterResults) {
            const auto season = published<ArcadeSeasonInfo>("ArcadeSeasonInfo");
            EXPECT_EQ(season.results[season.round][7], Results().entries[7].driver);
            EXPECT_TRUE(Shows(afterResults));
            EXPECT_EQ(Mode().State(), ModeState::Running);
            Answer();
        }
        EXPECT_EQ(Mode().State(), end);
        EXPECT_EQ(UpdateGame(1), end != ModeState::Ended);
    }
}

TEST_F(QuickModes, AnEmptyMeterEndsTheArcadeGame) {
    Race(GameKind::Arcade1P);
    static_cast<Arcade1P&>(Mode()).MeterOf(PlayersCar()).SetValue(0);
    EXPECT_NEAR(UntilShown("gameOver"), 4, 0.1f) << "the gauge runs down";
    EXPECT_EQ(Player().record.hudMeter, 0);
    EXPECT_EQ(Results().entries[19].driver, PlayersCar().GetDriverName().hash());
    EXPECT_EQ(Results().entries[19].status, RaceResultEntry::Disqualified);
    EXPECT_NEAR(UntilState(ModeState::Finishing), 30, 0.03f);

    Send(ModeEvent::Restart);
    Steps(1);
    EXPECT_TRUE(Shows(""));
    EXPECT_EQ(Player().record.hudMeter, 100);
    EXPECT_EQ(Results().count, 0u);
}

TEST_F(QuickModes, ARaceThatIsQuitOnTheGridHasTheTimesOfARace) {
    GameClock::SetTime(3600);  // he has played for an hour
    Create(GameKind::Arcade1P);
    Send(ModeEvent::Quit);
    EXPECT_NEAR(Results().entries[0].time, 265, 10);
}

TEST_F(QuickModes, APlayerWhoIsOutOfACustomRaceIsToldBeforeTheResults) {
    for (const bool retires : {true, false}) {
        Race(GameKind::Custom1P);
        retires ? PlayersCar().Retire(Accident) : PlayersCar().Disqualify(1);
        Steps(100);
        Send(ModeEvent::Replay);
        Steps(1000);
        Send(ModeEvent::StopReplay);
        EXPECT_EQ(Results().count, 0u);
        EXPECT_NEAR(UntilShown(retires ? "retire" : "disqual"), 3, 0.03f);
        EXPECT_EQ(Results().entries[19].status,
                  retires ? RaceResultEntry::Retired : RaceResultEntry::Disqualified);

        Send(ModeEvent::Replay);  // the call that shows the notice comes again in the replay
        Steps(1000);
        EXPECT_TRUE(Shows("Replay"));
        Send(ModeEvent::StopReplay);
        EXPECT_NEAR(UntilShown("raceResults"), 4, 0.03f);
        EXPECT_EQ(Player().record.viewedCar, World().state.leaderCar);

        Send(ModeEvent::Restart);
        EXPECT_EQ(Mode().State(), ModeState::Running) << "the results' screen is gone without its answer";
        EXPECT_TRUE(Player().IsCarHumanDriven());
        EXPECT_EQ(Player().ViewedCar(), &PlayersCar());
    }
}

TEST_F(QuickModes, TheLastCarRunningTakesTheFlagAfterALap) {
    Create(GameKind::Spectator);
    for (CarLogic* car : World().cars | std::views::drop(1))
        car->Retire(Accident);
    CarLogic& last = *World().cars[0];
    ASSERT_GE(Until([&] { return last.state.laps == 0; }, 30), 0);
    EXPECT_FALSE(last.HasFinished());
    last.PlaceOnLine(World().trackData.finishPoint - 20);
    ASSERT_GE(UntilShown("raceResults"), 0);
    EXPECT_EQ(Results().entries[0].status, RaceResultEntry::Classified);
    EXPECT_EQ(Results().entries[0].laps, 1);
}

TEST_F(QuickModes, AWatchedRaceEndsWhenAllAreHomeOrOut) {
    Race(GameKind::Spectator);
    LineUpForTheFlag(1);
    ASSERT_GE(Until([] { return World().FinishedCount() == 19; }, 40), 0);
    EXPECT_EQ(Results().count, 19u);
    World().cars.back()->Retire(Mechanical);
    EXPECT_NEAR(UntilShown("raceResults"), 2, 0.05f);
    EXPECT_EQ(Results().count, 20u);
    EXPECT_NEAR(UntilState(ModeState::Finishing), 32, 0.03f);
}

TEST_F(QuickModes, AWatchedRaceHasAQualifyingThatFitsItsGrid) {
    Create(GameKind::Spectator);
    const auto table = published<QualifyingTable>("qualresultsB");
    ASSERT_EQ(table.count, 20u);
    EXPECT_TRUE(std::ranges::is_sorted(table.Entries(), {}, &QualifyingEntry::time));
    EXPECT_NEAR(table.entries[0].time, 88.2f, 2) << "what its level drives";
    EXPECT_EQ(table.entries[13].driver, World().cars[13]->GetDriverName().hash());
}

TEST_F(QuickModes, AWatchedRaceHasAtLeastOneLapAndAtMostTheTracks) {
    Create(GameKind::Spectator);
    for (const auto& [distance, laps] :
         {std::pair(0.1f, 5), {0.05f, 3}, {0, 1}, {-1, 1}, {7, 50}, {NAN, 1}, {INFINITY, 50}}) {
        g_ServerOptions.raceDistance = distance;
        EXPECT_EQ(Script("j4exec.create_game(game.mode_spectator)"), "");
        EXPECT_EQ(World().state.lapTotal, laps) << distance;
    }
}

TEST_F(QuickModes, TheDemonstrationEndsByItselfOrAtAButton) {
    Race(GameKind::Demonstration);
    EXPECT_TRUE(Shows("Demo"));
    EXPECT_FALSE(Mode().HasReplay());
    LineUpForTheFlag(1);
    ASSERT_GE(Until([] { return Results().count == 20; }, 40), 0);
    EXPECT_NEAR(UntilState(ModeState::Finishing), 12, 0.05f);

    Act("pad0 pull");
    Create(GameKind::Demonstration);
    EXPECT_TRUE(Frames(20));
    Act("pad0 plug analogue");
    EXPECT_TRUE(Frames(20));
    Act("pad0 press start");
    EXPECT_FALSE(Frames(5));
}

TEST_F(QuickModes, OfferTheirPauseMenus) {
    const struct {
        GameKind kind;
        const char *atFirst, *live, *inReplay;
    } menus[] = {
        {GameKind::Arcade1P, "0 1 3 ", "0 1 2 3 ", "0 22 23 "},
        {GameKind::Arcade1PSeason, "0 3 ", "0 2 3 ", "0 22 23 "},
        {GameKind::Custom1P, "0 1 3 ", "0 1 2 3 ", "0 23 "},
        {GameKind::Spectator, "0 1 3 ", "0 1 2 3 ", "0 22 23 "},
    };
    for (const auto& [kind, atFirst, live, inReplay] : menus) {
        SCOPED_TRACE(int(kind));
        Create(kind);
        EXPECT_EQ(Menu(), atFirst);
        Send(ModeEvent::Replay);
        EXPECT_TRUE(Mode().IsLive()) << "nothing is recorded yet";
        Steps(100);
        const std::string before = raceBytes();
        for (int event = 4; event < 30; ++event)
            Send(ModeEvent(event));
        EXPECT_TRUE(raceBytes() == before);
        EXPECT_EQ(Menu(), live);

        Send(ModeEvent::Replay);
        EXPECT_EQ(Menu(), inReplay);
        EXPECT_EQ(published<ServerBlock>("Server").replayView, ReplayView::Instant);
        const std::string saved = SavedReplay();
        Send(ModeEvent::Restart);
        EXPECT_EQ(Menu(), atFirst);
        Send(ModeEvent::Quit);
        EXPECT_FALSE(UpdateGame(1));

        ASSERT_TRUE(OpenReplay(kind, saved));
        Send(ModeEvent::StopReplay);
        EXPECT_EQ(Menu(), "0 3 ");
        Send(ModeEvent::Quit);
        EXPECT_FALSE(UpdateGame(1));
    }
}

TEST_F(QuickModes, GoOnUndisturbedByAReplayWhichCanBeSaved) {
    for (const GameKind kind : {GameKind::Arcade1P, GameKind::Custom1P, GameKind::Spectator}) {
        SCOPED_TRACE(int(kind));
        Create(kind);
        Player().HandCarToAI();
        const std::string start =
            savedBytes([](Output& stream) { ComponentRegistry::instance().SaveAll(stream); });
        const auto begin = [&] {  // each game would draw a seed of its own
            Create(kind);
            BytesInput stream(start);
            EXPECT_TRUE(ComponentRegistry::instance().LoadAll(stream));
            Steps(1);
        };
        begin();
        const std::vector<f32> places = Places(900);
        Steps(500);
        const std::string undisturbed = raceBytes();

        begin();
        Steps(900);
        Send(ModeEvent::Replay);
        Steps(1234);
        const std::string saved = SavedReplay();
        Send(ModeEvent::StopReplay);
        Steps(500);
        EXPECT_TRUE(raceBytes() == undisturbed);

        ASSERT_TRUE(OpenReplay(kind, saved));
        EXPECT_TRUE(Places(899) == std::vector(places.begin(), places.end() - 40));
    }
}

TEST_F(QuickModes, AnArcadeRaceRepeatsAfterARestart) {
    Create(GameKind::Arcade1P);
    Steps(1500);  // the player stands on the grid, in everybody's way
    const std::string first = raceBytes();
    Send(ModeEvent::Restart);
    Steps(1500);
    EXPECT_TRUE(raceBytes() == first);
}

TEST_F(QuickModes, RefuseADamagedReplay) {
    Script("game.entrantcount(9)");
    std::mt19937 random(1);
    for (const GameKind kind : {GameKind::Arcade1P, GameKind::Custom1P, GameKind::Spectator}) {
        Create(kind);
        Steps(100);
        const std::string saved = SavedReplay();
        const Console console;
        for (const size_t size : {size_t(3), size_t(478), size_t(485), saved.size() / 2, saved.size() - 1}) {
            EXPECT_FALSE(OpenReplay(kind, saved.substr(0, size))) << size;
            EXPECT_TRUE(ComponentRegistry::instance().Components().empty());
        }
        for (int round = 0; round < 12; ++round) {
            std::string damaged = saved;
            for (int i = 0; i < 8; ++i)
                damaged[random() % (round % 2 ? sizeof(ServerOptions) : saved.size())] = char(random());
            if (OpenReplay(kind, damaged))
                Steps(100);
        }
    }
}

TEST_F(QuickModes, InHalfARaceTheCarsMakeTheirPlannedStops) {
    Script("game.racedistance(game.difficulty(), 0.5)");
    Create(GameKind::Spectator);
    ASSERT_EQ(World().state.lapTotal, 25);
    ASSERT_GE(UntilShown("raceResults", 2600), 0);
    const ResultsBlock results = Results();
    int classified = 0;
    for (const RaceResultEntry& entry : results.Entries()) {
        const CarLogic& car = *World().GetCar(i32(entry.carNumber));
        EXPECT_NE(car.outcome.retireReason, OutOfFuel) << car.name.text;
        if (entry.status != RaceResultEntry::Classified)
            continue;
        ++classified;
        EXPECT_GT(car.pit.Strategy().stopCount, 0) << car.name.text;
        EXPECT_EQ(car.pit.NextStop(), car.pit.Strategy().stopCount) << car.name.text;
    }
    EXPECT_GE(classified, 15);
}

}  // namespace
}  // namespace corvanta
