#include "modes/weekend/race_weekend.h"

#include <random>

#include "core/memory/memory.h"
#include "game/frontend_options.h"
#include "game/game_factory.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

using namespace sample_game;
using enum WeekendCommand;

class Weekend : public ModeFixture {
protected:
    Weekend() { InitialiseSeasonTracking2004(); }

    static RaceWeekend& Round() { return dynamic_cast<RaceWeekend&>(Mode()); }
    static const WeekendState& Progress() { return Round().Progress(); }
    static QualifyingTable Table(StringRef name) { return published<QualifyingTable>(name); }

    // With fuel, in the sun, over half the distance.
    static void Open(GameKind kind = GameKind::RaceWeekendSeason, u8 cars = 20) {
        Script("game.gamemode(" + std::to_string(int(kind)) + ") j4exec.set_options_from_fe()");
        g_ServerOptions.fuelUsage = g_ServerOptions.forceClimate = 1;
        g_ServerOptions.failures = 0;
        g_ServerOptions.raceDistance = 0.5f;
        g_ServerOptions.carCount = cars;
        CreateGame(kind);
    }
    static void Command(WeekendCommand command) {
        Round().Post(command);
        Steps(1);
    }
    static void Begin(Session session) { Command(WeekendCommand(i32(FirstSession) + i32(session))); }
    static void SecondsBeforeTheEnd(f32 seconds) {
        GameClock::SetTime(World().sessionStart + World().sessionTime - seconds);
        Mode().Callbacks().DropDue(GameClock::Time());
    }
    static std::string SavedGame() {
        return savedBytes([](Output& stream) { EXPECT_TRUE(Mode().SaveGame(stream)); });
    }
    static bool Load(GameKind kind, const std::string& saved) {
        BytesInput stream(saved);
        LoadSavedGame(kind, stream);
        return HasCurrentGame();
    }
    static std::string Standings() {
        return savedBytes([](Output& stream) { g_Championship.WriteImage(stream); });
    }
    static void ExpectGridOf(const QualifyingTable& table) {
        ASSERT_EQ(table.count, World().cars.size());
        for (const CarLogic* car : World().cars)
            EXPECT_EQ(table.entries[car->state.gridSlot].driver, car->driverId);
    }
};

TEST_F(Weekend, LeadsFromPracticeThroughBothRoundsAndAStopToThePoints) {
    Open(GameKind::RaceWeekendSeason, 10);
    const HString player = PlayersCar().driverId;

    Begin(Session::FridayFirst);
    Steps(500);
    EXPECT_EQ(World().state.lightPhase, TrackState::noLights) << "the opening race has left its lights";
    EXPECT_EQ(Table("qualresultsB").count, 0u);
    Command(AdvanceTime);
    EXPECT_NEAR(Progress().timeRemaining, 2699, 0.1);
    SecondsBeforeTheEnd(150);
    Command(LeaveGarage);
    ASSERT_GE(Driving([] { return Progress().sessionFinished; }, 300), 150) << "his flying lap is completed";
    EXPECT_TRUE(Shows("RWkdScreen") && PlayersCar().state.bestLap.IsValid());
    Command(LeaveGarage);
    EXPECT_EQ(PlayersCar().state.zone, Zone::Garage);
    Command(QuitSession);
    EXPECT_EQ(Progress().overlayMode, OverlayMode::MainScreen);
    EXPECT_EQ(World().weekend.practiceCount, 1u);

    Begin(Session::Qualifying);
    ASSERT_GE(Until([] { return World().weekend.runsStarted == 2; }, 150), 60) << "one car at a time";
    for (const u32 round : {1, 2}) {
        Command(SkipToPlayer);
        Command(LeaveGarage);
        ASSERT_GE(Driving([] { return Shows("FlyingComplete"); }, 300), 0);
        const f32 time = PlayersCar().state.bestLap.lap;
        ASSERT_NEAR(Driving([] { return Shows("RWkdScreen"); }, 20), 6, 0.1);
        if (Progress().roundsComplete < round)
            Command(SkipToPlayer);
        ASSERT_EQ(Progress().roundsComplete, round);
        const QualifyingTable table = Table(round == 1 ? "qualresultsA" : "qualresultsB");
        EXPECT_EQ(std::ranges::count(table.Entries(), QualifyingEntry::Timed, &QualifyingEntry::kind), 10);
        EXPECT_EQ(std::ranges::find(table.Entries(), player, &QualifyingEntry::driver)->time, time);
    }
    EXPECT_TRUE(Progress().sessionFinished);

    Round().SetStrategy({.stopCount = 2, .stopLaps = {1, 12}});
    Begin(Session::Race);
    ExpectGridOf(Table("qualresultsB"));
    EXPECT_EQ(g_Championship.GetGridPosition(0, player), PlayersCar().state.gridSlot);
    EXPECT_NEAR(PlayersCar().dynamics.telemetry.fuel, World().GetFuelForLaps(3), 0.01);
    Driving([] { return PlayersCar().state.laps == 0 && PlayersCar().state.lapFraction > 0.5f; }, 90);
    Mode().MakeCarPit("player0");
    ASSERT_GE(Driving([] { return Shows("pitMenu"); }, 90), 0);
    ASSERT_GE(Until([] { return !Shows("pitMenu"); }, 90), 0);
    EXPECT_TRUE(Player().IsCarHumanDriven());
    EXPECT_GT(PlayersCar().dynamics.telemetry.fuel, World().GetFuelForLaps(12));

    Player().HandCarToAI();
    DriveToTheFlag(2);
    for (const char* screen : {"raceResults", "driverPoints", "teamPoints", "Podium"}) {
        ASSERT_GE(UntilShown(screen, 5), 0) << screen;
        Answer();
    }
    EXPECT_EQ(Mode().State(), ModeState::Finishing);
    Mode().End();
    EXPECT_EQ(g_Championship.GetCurrentRound(), 1);
    EXPECT_EQ(g_Championship.GetDriverPoints(player), 8);
    EXPECT_EQ(Script("assert(game.season_position() == 2)"), "");
}

TEST_F(Weekend, GainsOneRoundHoweverAndWheneverItIsLeft) {
    const std::pair<const char*, void (*)()> moments[] = {
        {"race begun", [] {}},
        {"practice begun", [] { Begin(Session::FridayTest); }},
        {"out in practice", [] { Begin(Session::SaturdayFirst), Command(LeaveGarage), Steps(100); }},
        {"main screen", [] { Begin(Session::SaturdaySecond), Command(QuitSession); }},
        {"qualifying begun", [] { Begin(Session::Qualifying); }},
        {"on his run", [] { Begin(Session::Qualifying), Command(SkipToPlayer), Command(LeaveGarage); }},
        {"last car out",
         [] {
             Begin(Session::Qualifying), Command(SkipToPlayer), Command(LeaveGarage);
             Send(ModeEvent::AbandonQualificationLap);
             Steps(500);
             ASSERT_EQ(World().weekend.runsStarted, 10u);
         }},
        {"retired", [] { Steps(500), Mode().RetireDriver("player0"), UntilShown("retire"); }},
    };
    const std::pair<const char*, void (*)()> ways[] = {
        {"quit", [] {}},
        {"skipped", [] { Command(QuitSession); }},
        {"to the race", [] { Begin(Session::Race); }},
        {"restarted", [] { Send(ModeEvent::RestartSession), Steps(10); }},
    };
    const Console quiet;
    for (const auto& [moment, reach] : moments) {
        for (const auto& [way, leave] : ways) {
            SCOPED_TRACE(std::string(moment) + ", " + way);
            InitialiseSeasonTracking2004();
            Open(GameKind::RaceWeekendSeason, 10);
            reach();
            leave();
            Mode().End();
            const QualifyingTable grid = Table("qualresultsB");
            EXPECT_EQ(g_Championship.GetCurrentRound(), 1);
            EXPECT_EQ(Results().count, 10u);
            EXPECT_EQ(std::ranges::count(grid.Entries(), QualifyingEntry::Timed, &QualifyingEntry::kind), 9);
            EXPECT_EQ(g_Championship.GetGridPosition(0, PlayersCar().driverId), 9);
            EXPECT_EQ(g_Championship.GetPoleSitter(0), grid.entries[0].driver);
        }
    }
}

TEST_F(Weekend, SurvivesASeasonOfRandomCommandsInTheSameMemory) {
    std::mt19937 random(22);
    int afterSecond = 0;
    for (int round = 1; round <= Championship::maxRounds; ++round) {
        Open();
        for (int i = 0; i < 40; ++i) {
            const auto command = WeekendCommand(4 + random() % 18);
            const bool ends =
                command == SkipRace || (command == QuitSession && Progress().session == Session::Race);
            if (random() % 4 == 0)
                Send(std::array{ModeEvent::Replay, ModeEvent::StopReplay, ModeEvent::RestartSession,
                                ModeEvent::JumpToGarage}[random() % 4]);
            else if (!ends)
                Command(command);
            Steps(int(random() % 20));
        }
        Mode().End();
        EXPECT_EQ(g_Championship.GetCurrentRound(), round);
        DestroyCurrentGame();
        if (round == 2)
            afterSecond = Memory::GetUsedBytes();
    }
    EXPECT_EQ(Memory::GetUsedBytes(), afterSecond);
}

TEST_F(Weekend, TheComputerQualifiesInAPlayersCarThatItDrives) {
    Open();
    World().switches.allAI = 1;
    Begin(Session::Qualifying);
    Begin(Session::Race);
    const QualifyingTable grid = Table("qualresultsB");
    EXPECT_EQ(std::ranges::count(grid.Entries(), QualifyingEntry::Timed, &QualifyingEntry::kind), 20);
}

TEST_F(Weekend, ACarThatIsOutRunsAgainOutsideTheRace) {
    Open();
    Begin(Session::FridayFirst);
    const u32 rules = PlayersCar().ruleWord;
    Command(LeaveGarage);
    Mode().RetireDriver("player0");
    EXPECT_NEAR(UntilShown("RWkdScreen"), 5, 0.1);
    EXPECT_EQ(PlayersCar().ruleWord, rules);
    EXPECT_EQ(g_Championship.GetCurrentRound(), 0);

    Begin(Session::Qualifying);
    ASSERT_GE(Until([] { return World().cars[0]->state.zone != Zone::Garage; }, 10), 4);
    World().cars[0]->Retire(Accident);
    EXPECT_GE(Until([] { return World().cars[1]->state.zone != Zone::Garage; }, 15), 9);
}

TEST_F(Weekend, OffersThePauseEntriesOfItsSession) {
    Open(GameKind::RaceWeekend);
    Steps(100);
    EXPECT_EQ(Menu(), "0 2 3 8 9 ");
    Begin(Session::FridayFirst);
    Command(LeaveGarage);
    EXPECT_EQ(Menu(), "0 5 ");
    Until([] { return Player().IsCarHumanDriven(); }, 60);
    EXPECT_EQ(Menu(), "0 5 7 ");

    Begin(Session::Qualifying);
    Command(LeaveGarage);
    EXPECT_EQ(PlayersCar().state.zone, Zone::Garage) << "it isn't his turn";
    Command(SkipToPlayer);
    Command(LeaveGarage);
    Until([] { return Player().IsCarHumanDriven(); }, 60);
    EXPECT_EQ(Menu(), "0 5 6 ");
    Send(ModeEvent::RestartSession);
    EXPECT_GE(Until([] { return World().cars[0]->state.zone != Zone::Garage; }, 10), 0);
}

TEST_F(Weekend, ASavedRaceGoesOnFromTheSamePlaces) {
    Open();
    Driving([] { return false; }, 20);
    ASSERT_TRUE(Mode().CanSaveGame());
    const std::string saved = SavedGame(), standings = Standings();
    EXPECT_EQ(saved.size(), 476u + 4 + 28 + 7596 + 2 * 328 + 48 + 219136);
    const v4f place = PlayersCar().Position(), leaders = World().CarAtPosition(0).Position();

    InitialiseSeasonTracking2004();
    ASSERT_TRUE(Load(GameKind::RaceWeekendSeason, saved));
    EXPECT_EQ(Standings(), standings);
    EXPECT_EQ(lengthXZ(PlayersCar().Position() - place), 0);
    EXPECT_EQ(lengthXZ(World().CarAtPosition(0).Position() - leaders), 0);
    EXPECT_TRUE(Player().IsCarHumanDriven());
    EXPECT_LT(UntilState(ModeState::Paused), 0.1f);
    Mode().End();
    EXPECT_EQ(g_Championship.GetCurrentRound(), 1);

    char little[1000];
    OutputMem full(little, sizeof little);
    EXPECT_FALSE(Mode().SaveGame(full));
}

TEST_F(Weekend, AfterASavedRaceTheSeasonKeepsWhatWasChosenForIt) {
    GameOptions& choices = GameConfig::current->options;
    const GameOptions before = choices;
    choices.difficulty = 2;
    choices.climate = 2;
    choices.gearbox[0] = choices.levels[2].tyreWear = 1;
    Open();
    Driving([] { return false; }, 20);
    const std::string saved = SavedGame();

    choices = before;
    ASSERT_TRUE(Load(GameKind::RaceWeekendSeason, saved));
    EXPECT_EQ(choices.difficulty, 2);
    EXPECT_EQ(choices.climate, 2);
    EXPECT_EQ(choices.gearbox[0], 1);
    EXPECT_EQ(choices.levels[2].fuelUsage, 1);
    EXPECT_EQ(choices.levels[2].tyreWear, 1);
    EXPECT_EQ(choices.levels[2].raceDistance, 0.5f);
    EXPECT_FALSE(g_ClientOptions.players[0].automaticGears) << "the instruments say how to reverse";
    choices = before;
}

TEST_F(Weekend, SavedBetweenSessionsItKeepsTablesSetupAndPlan) {
    Open();
    Round().SetStrategy({.stopCount = 2, .stopLaps = {8, 17}});
    Begin(Session::Qualifying);
    DriverSetup setup;
    Player().GetSetup(setup);
    setup.wings[0] = 0.0123f;
    Round().ApplySetup(setup);
    Command(QuitSession);
    const std::string saved = SavedGame();
    const QualifyingTable grid = Table("qualresultsB");

    ASSERT_TRUE(Load(GameKind::RaceWeekend, saved)) << "the standings in it are passed over";
    EXPECT_TRUE(Shows("RWkdScreen"));
    EXPECT_EQ(Progress().roundsComplete, 2u);
    EXPECT_EQ(Round().Strategy().stopLaps[1], 17);
    Begin(Session::Race);
    EXPECT_EQ(PlayersCar().pit.Strategy().stopLaps[1], 17);
    ExpectGridOf(grid);
    Player().GetSetup(setup);
    EXPECT_EQ(setup.wings[0], 0.0123f);
}

TEST_F(Weekend, TheForecastBeginsWithTheFirstSession) {
    const struct {
        const char* name;
        void (*begin)();
        WeatherKind inTheRace;
    } rows[] = {
        {"the race", [] { Begin(Session::Race); }, HeavyRain},
        {"the race, by way of the programme",
         [] { Begin(Session::Qualifying), Command(QuitSession), Begin(Session::Race); }, HeavyRain},
        {"qualifying",
         [] { Begin(Session::Qualifying), Steps(100), Command(QuitSession), Begin(Session::Race); },
         LightRain},
        {"the last practice",
         [] {
             Begin(Session::SaturdaySecond), Steps(100), Command(QuitSession);
             EXPECT_EQ(PlayersCar().dynamics.telemetry.compound, IntermediateTyres) << "for the qualifying";
             Begin(Session::Qualifying), Command(QuitSession), Begin(Session::Race);
         },
         Sunny},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        Open(GameKind::RaceWeekend);
        World().weather.forecast = {HeavyRain, LightRain, Sunny, Overcast, Overcast, Overcast, Overcast};
        row.begin();
        EXPECT_EQ(World().weather.Kind(), row.inTheRace);
    }

    Open(GameKind::RaceWeekend);
    Begin(Session::Qualifying);
    Command(QuitSession);
    ASSERT_TRUE(Load(GameKind::RaceWeekend, SavedGame()));
    World().weather.forecast = {HeavyRain};
    Begin(Session::Race);
    EXPECT_EQ(World().weather.Kind(), HeavyRain) << "also when it was saved before";
}

TEST_F(Weekend, RefusesADamagedSaveInOneLineAndKeepsTheStandings) {
    Open();
    const std::string saved = SavedGame();
    Mode().End();
    DestroyCurrentGame();
    const std::string standings = Standings();
    const auto with = [&](size_t offset, char byte) {
        return std::string(saved).replace(offset, 1, 1, byte);
    };
    const size_t kind = 480, session = 488, overlay = 492, tables = 508 + 7596;
    for (const std::string& bad :
         {saved.substr(0, 482), saved.substr(0, 5000), saved.substr(0, saved.size() - 1), with(kind, 2),
          with(session, 7), with(overlay, 3), with(tables, 21)}) {
        EXPECT_TRUE(Refuses([&] { Load(GameKind::RaceWeekendSeason, bad); }));
        EXPECT_EQ(Standings(), standings);
    }

    u32 member = 0;
    const DataComponent newComponent(&member, sizeof member);
    EXPECT_TRUE(Refuses([&] { Load(GameKind::RaceWeekendSeason, saved); })) << "it is from before that";
    EXPECT_EQ(Standings(), standings);
}

// Ten laps with the full realism of the professional level.
TEST_F(Weekend, InACareerNobodyStopsForFuelOrRunsOutOfIt) {
    Open(GameKind::RaceWeekendCareer);
    const auto isOver = [] {
        for (const CarLogic* car : World().cars)
            EXPECT_FALSE(car->PitPhase() == RaceState::InBox &&
                         car->state.serviceKind == ServiceKind::Routine)
                << car->name.text << " in lap " << car->state.laps + 1;
        return std::ranges::all_of(World().cars, &CarLogic::IsRaceOver);
    };
    ASSERT_GE(Driving(isOver, 1500), 0);
    for (const CarLogic* car : World().cars) {
        EXPECT_NE(car->outcome.retireReason, OutOfFuel) << car->name.text;
        if (car->state.raceState == RaceState::Finished) {
            EXPECT_GT(car->dynamics.telemetry.fuel, World().GetFuelForLaps(1) / 2) << car->name.text;
        }
    }
}

TEST_F(Weekend, ACareerRatesItsDrivers) {
    Open(GameKind::RaceWeekendCareer);
    EXPECT_EQ(World().state.lapTotal, 10);
    Steps(400);
    CarLogic &reckless = *World().cars[0], &unlucky = *World().cars[1];
    reckless.conduct.incidentTime = GameClock::Time();
    Steps(2);
    reckless.Retire(Accident);
    unlucky.Retire(Mechanical);
    Mode().End();
    EXPECT_EQ(g_Championship.GetDriverValue(reckless.driverId), -800);
    EXPECT_EQ(g_Championship.GetDriverValue(unlucky.driverId), 0);
    EXPECT_EQ(g_Championship.GetDriverValue(PlayersCar().driverId), -2500);

    EXPECT_EQ(Script("j4exec.fake_raceweekend_career()"), "");
    EXPECT_FALSE(HasCurrentGame());
    EXPECT_EQ(g_Championship.GetCurrentRound(), 2);
    for (int slot = 0; slot < g_Championship.GetNumDrivers(); slot++)
        EXPECT_NE(g_Championship.GetRaceTime(1, g_Championship.GetDriverAtSlot(slot)).kind,
                  ResultTime::disqualified);
    g_ServerOptions.carCount = 0;
    FakeRaceWeekendCareer();
    EXPECT_EQ(g_Championship.GetCurrentRound(), 2);
}

}  // namespace
}  // namespace corvanta
