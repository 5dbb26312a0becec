// The modes of several players.

#include "game/game_factory.h"
#include "modes/hotseat/hotseat.h"
#include "modes/quick/arcade_2p.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

using namespace sample_game;

class SeveralPlayers : public ModeFixture {
protected:
    // The players have the first of eight cars.
    static void Open(GameKind kind, std::initializer_list<u8> slots = {0, 1}) {
        Script("game.gamemode(" + std::to_string(int(kind)) + ") j4exec.set_options_from_fe()");
        g_ServerOptions.carCount = 8;
        g_ServerOptions.playerCount = u8(slots.size());
        std::ranges::copy(slots, g_ServerOptions.playerControlled);
        CreateGame(kind);
    }
    static void RaceOfTwo(GameKind kind) {
        Open(kind);
        for (const auto& driver : Mode().Drivers())
            driver->HandCarToAI();
        Until([] { return World().cars.back()->state.laps == 0; }, 30);
    }
    static CarLogic& Car(int player) { return *Mode().DriverAt(player)->ControlledCar(); }
    static bool Sees(int player, StringRef state) {
        return Mode().DriverAt(player)->states.GetTopKey() == (state.empty() ? noName : state.hash());
    }
    static void EmptyMeter(int player) {
        dynamic_cast<Arcade2P&>(Mode()).MeterOf(Car(player)).SetValue(0);
        Until([=] { return Car(player).IsRaceOver(); }, 10);
    }
    static void ToTheFlag(CarLogic& car) {
        car.GotoLastLap();
        car.PlaceOnLine(World().racingLine.Wrap(World().trackData.finishPoint - 25));
        Until([&] { return car.IsRaceOver(); }, 10);
    }
    static Hotseat& Seat() { return dynamic_cast<Hotseat&>(Mode()); }
};

TEST_F(SeveralPlayers, SeeTheirOwnScreensAtTheEnd) {
    using enum GameKind;
    const struct {
        const char* name;
        GameKind kind;
        void (*happen)();
        const char *first, *second;
    } cases[] = {
        {"one meter empty", Arcade2P, [] { EmptyMeter(0); }, "gameOverWait", ""},
        {"both meters empty", Arcade2P, [] { EmptyMeter(0), EmptyMeter(1); }, "gameOverWait", "gameOver"},
        {"the second's flag", Arcade2P, [] { ToTheFlag(Car(1)); }, "raceResults", "Null"},
        {"a duel's meter", Arcade2PDuel, [] { EmptyMeter(1); }, "ArcadeWinner", "gameOverWait"},
        {"a duel's flag", Arcade2PDuel, [] { ToTheFlag(Car(1)); }, "Null", "ArcadeWinner"},
        {"one disqualified", Custom2P, [] { Car(1).Disqualify(1); }, "", "disqual"},
        {"one home", Custom2P, [] { ToTheFlag(Car(1)); }, "", "homeFirst"},
        {"both retired", Custom2P, [] { Car(0).Retire(1), Car(1).Retire(1); }, "raceResults", ""},
        {"both home", Custom2P, [] { ToTheFlag(Car(1)), ToTheFlag(Car(0)); }, "raceResults", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        RaceOfTwo(c.kind);
        c.happen();
        Steps(500);
        EXPECT_TRUE(Sees(0, c.first));
        EXPECT_TRUE(Sees(1, c.second));
        EXPECT_FALSE(Mode().HasReplay());
        EXPECT_LE(Results().count, 8u);
    }
}

TEST_F(SeveralPlayers, TheFirstOneHomeEarnsThePodiumUntilARestart) {
    for (const bool restarted : {false, true}) {
        RaceOfTwo(GameKind::Custom2P);
        ToTheFlag(Car(0));
        if (restarted) {
            Send(ModeEvent::Restart);
            Car(0).Retire(1);
        }
        Car(1).Retire(1);
        ASSERT_GE(UntilShown("raceResults"), 0);
        Answer();
        EXPECT_EQ(Shows("Podium"), !restarted);
    }
}

TEST_F(SeveralPlayers, NoNoticeOfARetirementTakesTheResultsAway) {
    RaceOfTwo(GameKind::Custom2P);
    Car(0).Retire(1);
    ToTheFlag(Car(1));
    ASSERT_GE(UntilShown("raceResults"), 0);
    EXPECT_LT(Until([] { return !Sees(0, "raceResults"); }, 10), 0);
}

TEST_F(SeveralPlayers, APlayerWhoComesHomeRightBehindTheWinnerIsSecond) {
    for (const GameKind kind : {GameKind::Arcade2P, GameKind::Arcade2PDuel, GameKind::Custom2P}) {
        SCOPED_TRACE(int(kind));
        RaceOfTwo(kind);
        for (const int player : {0, 1}) {
            Car(player).GotoLastLap();
            Car(player).PlaceOnLine(
                World().racingLine.Wrap(World().trackData.finishPoint - 35 + 10 * player));
        }
        Until([] { return Results().count == 8; }, 15);
        const ResultsBlock results = Results();
        for (const int place : {0, 1}) {
            EXPECT_EQ(results.entries[place].carNumber, u32(Car(1 - place).state.carNumber));
            EXPECT_EQ(results.entries[place].status, RaceResultEntry::Classified);
        }
        EXPECT_NEAR(results.entries[1].time - results.entries[0].time, 0.5f, 0.4f);
    }
}

TEST_F(SeveralPlayers, APlayerWhoComesHomeInTheWinnersStepIsNotALapBehind) {
    for (const GameKind kind : {GameKind::Arcade2P, GameKind::Arcade2PDuel}) {
        SCOPED_TRACE(int(kind));
        RaceOfTwo(kind);
        for (const int player : {0, 1}) {
            Car(player).GotoLastLap();
            Car(player).PlaceOnLine(World().racingLine.Wrap(World().trackData.finishPoint - 60));
        }
        Steps(2);
        RigidBodyState &first = Car(0).dynamics.state, &second = Car(1).dynamics.state;
        first.velocity = first.Forward() * 60;
        second = first;
        second.position = first.position + first.Right() * 3.5f - first.Forward() * 0.1f;
        Until([] { return Results().count == 8; }, 5);
        EXPECT_LT(Results().entries[1].time - Results().entries[0].time, 0.1f);
    }
}

TEST_F(SeveralPlayers, OnlyTheFirstIsOfferedTheReplay) {
    RaceOfTwo(GameKind::Arcade2P);
    Mode().DriverAt(1)->RequestPause();
    EXPECT_EQ(Menu(), "0 1 3 ");
    Mode().Resume();
    Mode().DriverAt(0)->RequestPause();
    EXPECT_EQ(Menu(), "0 1 2 3 ");
    Mode().HandleEvent(ModeEvent::Replay);
    EXPECT_EQ(Menu(), "0 23 ");
}

TEST_F(SeveralPlayers, NeedACarEach) {
    const auto refuses = [](GameKind kind, std::initializer_list<u8> slots) {
        return Refuses([&] { Open(kind, slots); });
    };
    EXPECT_TRUE(refuses(GameKind::Arcade2P, {3}));
    EXPECT_TRUE(refuses(GameKind::Custom2P, {3, 3}));
    EXPECT_TRUE(refuses(GameKind::Hotseat, {1, 2, 1}));
}

TEST_F(SeveralPlayers, ThreeTakeTurnsFromTheFirstRunToTheResults) {
    Open(GameKind::Hotseat, {4, 0, 2});
    const std::array cars = {World().cars[4], World().cars[0], World().cars[2]};
    EXPECT_EQ(Menu(), "0 3 4 18 19 20 ");
    Send(ModeEvent::SkipTurn);
    for (const int player : {1, 2}) {
        EXPECT_TRUE(&PlayersCar() == cars[player] && Shows("hotseatQStart"));
        ASSERT_GE(Driving([] { return Shows("hotseatQLap"); }, 150), 80);
        Driving([=] { return &PlayersCar() != cars[player]; }, 4);
    }
    ASSERT_TRUE(Shows("hotseatQRes"));
    const auto table = published<HotseatQualifyingTable>(HotseatQualifyingTable::name);
    ASSERT_EQ(table.count, 3u);
    EXPECT_LE(table.entries[0].time, table.entries[1].time);
    EXPECT_EQ(table.entries[1].kind, HotseatQualifyingEntry::Timed);
    EXPECT_EQ(table.entries[2].player, 0u);

    Answer();
    EXPECT_TRUE(published<ModeFlags>(ModeFlags::name).qualifyingIsOver);
    for (const int place : {0, 1, 2})
        EXPECT_EQ(cars[table.entries[place].player]->state.gridSlot, 5 + place);
    EXPECT_NEAR(Driving([] { return Shows("hotseatRChange"); }, 200), 7 + World().hotseat.stint, 0.1);
    EXPECT_NEAR(Until([] { return Player().IsCarHumanDriven(); }, 20), 10, 0.1);
    EXPECT_EQ(&PlayersCar(), Seat().PlayerCars()[1]);

    CarLogic& skipped = PlayersCar();
    Send(ModeEvent::SkipTurn);
    EXPECT_NEAR(Until([] { return Player().IsCarHumanDriven(); }, 20), 5, 0.1);
    EXPECT_EQ(&PlayersCar(), cars[0]);
    EXPECT_GT(skipped.Speed(), 5) << "the AI drives it on";

    ASSERT_GE(Driving([] { return Shows("raceResults"); }, 400), 0);
    EXPECT_EQ(Results().count, 8u);
    for (const CarLogic* car : cars)
        EXPECT_EQ(car->state.laps, 3);
}

TEST_F(SeveralPlayers, ThrottleThatIsStillHeldAtTheEndOfARunDoesNotDriveTheNextCar) {
    Open(GameKind::Hotseat);
    CarLogic& first = PlayersCar();
    Frames(20);
    Act("pad0 press cross");
    Frames(50);
    EXPECT_GT(first.Speed(), 5);
    EXPECT_FALSE(Shows("hotseatQStart"));

    ASSERT_GE(Driving([] { return Shows("hotseatQLap"); }, 150), 80);
    for (int frame = 0; frame < 200 && &PlayersCar() == &first; ++frame)
        Frames(1);
    ASSERT_NE(&PlayersCar(), &first);
    const v4f start = PlayersCar().Position();
    Frames(300);
    EXPECT_TRUE(Shows("hotseatQStart"));
    EXPECT_LT(length(PlayersCar().Position() - start), 1);

    Act("pad0 release cross");
    Frames(20);
    EXPECT_TRUE(Shows("hotseatQStart"));
    Act("pad0 press cross");
    Frames(50);
    EXPECT_FALSE(Shows("hotseatQStart"));
    EXPECT_GT(PlayersCar().Speed(), 5);
    Act("pad0 release cross");
    Frames(2);
}

TEST_F(SeveralPlayers, TheHotSeatsGridWaitsForAPressThatIsMeantForIt) {
    Open(GameKind::Hotseat);
    Frames(2);
    Send(ModeEvent::SkipTurn);
    Act("pad0 press cross");
    Frames(2);
    Send(ModeEvent::SkipTurn);
    Frames(200);
    EXPECT_TRUE(Shows("hotseatQRes"));
    Act("pad0 release cross");
    Frames(20);
    Tap("cross");
    EXPECT_TRUE(Shows("hotseatQRes")) << "he is still driving";
    Frames(60);
    Tap("cross");
    EXPECT_TRUE(Shows("hotseatRStart"));
}

TEST_F(SeveralPlayers, AllFourInTheHotSeatHaveTheirShareOfARaceOfThreeLaps) {
    Open(GameKind::Hotseat, {0, 1, 2, 3});
    Send(ModeEvent::SkipToRace);
    std::array<f32, 4> seconds{};  // at the controller
    const auto isAnybodyHome = [&] {
        if (published<PlayerRecord>("player0").inputEnabled)
            seconds[size_t(Seat().FindPlayer(PlayersCar()))] += GameClock::Step();
        return std::ranges::any_of(Seat().PlayerCars(), &CarLogic::HasFinished);
    };
    const f32 race = Driving(isAnybodyHome, 500);
    ASSERT_GT(race, 200);
    for (const f32 his : seconds)
        EXPECT_GT(his, race / 4 / 2);
}

TEST_F(SeveralPlayers, NobodyLosesHisCarInTheHotSeatWhenTheOtherIsHome) {
    for (const bool heIsHomeToo : {false, true}) {
        SCOPED_TRACE(heIsHomeToo);
        Open(GameKind::Hotseat);
        Send(ModeEvent::SkipToRace);
        World().hotseat.stint = 1;
        ASSERT_GE(UntilShown("hotseatRChange"), 0);
        CarLogic &driven = PlayersCar(), &waiting = *Seat().PlayerCars()[1];
        if (heIsHomeToo) {
            Player().HandCarToAI();
            ToTheFlag(driven);
        }
        ToTheFlag(waiting);
        EXPECT_FALSE(Shows("hotseatRChange"));
        Steps(500);
        EXPECT_EQ(&PlayersCar() == &driven && Player().IsCarHumanDriven(), !heIsHomeToo);
        EXPECT_EQ(Shows("raceResults"), heIsHomeToo);
    }
}

TEST_F(SeveralPlayers, APlayerWhoseCarIsHomeBeforeHisTurnInTheHotSeatHasNoneToLose) {
    Open(GameKind::Hotseat, {0, 1, 2});
    Send(ModeEvent::SkipToRace);
    const std::span<CarLogic* const> cars = Seat().PlayerCars();
    World().hotseat.stint = 1;
    ASSERT_GE(Until([=] { return &PlayersCar() == cars[1]; }, 30), 0);
    World().hotseat.stint = 100;
    ToTheFlag(*cars[1]);
    EXPECT_TRUE(Shows("hotseatPlCon"));
    EXPECT_EQ(&PlayersCar(), cars[2]);
    EXPECT_NEAR(Until([] { return Player().IsCarHumanDriven(); }, 20), 5, 0.1);
}

// The hot seat's replay has a change of players in it.
TEST_F(SeveralPlayers, SavedReplaysPlayAlike) {
    using enum GameKind;
    for (const GameKind kind : {Arcade2P, Arcade2PDuel, Custom2P, RaceWeekend, Hotseat}) {
        SCOPED_TRACE(int(kind));
        Open(kind, {3, 1});
        if (kind == Hotseat) {
            Send(ModeEvent::SkipToRace);
            World().hotseat.stint = 1;
        }
        for (const auto& driver : Mode().Drivers())
            driver->HandCarToAI();
        const std::vector<f32> live = (Steps(1), Places(930));
        const std::string saved = SavedReplay();
        ASSERT_TRUE(OpenReplay(kind, saved));
        EXPECT_TRUE(Places(929) == std::vector(live.begin(), live.end() - 16));
        if (kind == Arcade2PDuel) {
            EXPECT_TRUE(dynamic_cast<corvanta::Arcade2P&>(Mode()).IsDuel());
        }
    }
}

// Only the first pad is connected.
TEST_F(SeveralPlayers, OneOfThemCanWatchTheirSavedRaceAlone) {
    Open(GameKind::Custom2P);
    Steps(100);
    ASSERT_TRUE(OpenReplay(GameKind::Custom2P, SavedReplay()));
    Frames(10);
    EXPECT_EQ(Mode().State(), ModeState::Running);
}

}  // namespace
}  // namespace corvanta
