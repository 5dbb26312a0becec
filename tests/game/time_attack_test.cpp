// The time attack on one machine, and the career's tests.

#include <chrono>
#include <random>
#include <thread>

#include "cameras/replay_director.h"
#include "career/career.h"
#include "core/memory/memory.h"
#include "core/thread.h"
#include "devices/polled_device.h"
#include "game/game_factory.h"
#include "modes/time_attack/time_attack_net.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/key_driver.h"
#include "ui/widgets/fe_resource_cache.h"

namespace corvanta {
namespace {

using namespace sample_game;

class TimeAttack : public ModeFixture {
protected:
    struct Settings {
        GameKind kind = GameKind::TimeAttack;
        u8 players = 1;
        u16 laps = 3;
        u8 rate = 50;
        i32 climate = Sunny;
    };

    ~TimeAttack() override {
        std::ranges::fill(GameConfig::current->profile.bestLaps[TrackIndex()], LapRecordTable());
    }

    static TimeAttackNET& Attack() { return *TimeAttackNET::Current(); }
    static const Ghost& GhostOf(u32 slot) { return *Attack().Ghosts().GetGhostSlot(slot); }
    static LapRecordTable TopTen() { return published<LapRecordTable>(topTenBlockName); }
    static TimeAttackSummary Summary() { return published<TimeAttackSummary>(TimeAttackSummary::name); }
    static int TrackIndex() { return GameConfig::current->getTrackIndex(); }
    static bool IsRed() { return PlayersCar().state.currentLap.discounted; }

    static void SetOptions(const Settings& settings) {
        Script("game.gamemode(" + std::to_string(int(settings.kind)) + ") j4exec.set_options_from_fe()");
        g_ServerOptions.laps = settings.laps;
        g_ServerOptions.framerate = settings.rate & 63;
        g_ServerOptions.climate = settings.climate;
        g_ServerOptions.playerCount = settings.players;
        std::ranges::copy(std::array<u8, 4>{8, 0, 19, 1}, g_ServerOptions.playerControlled);
    }
    // Opens a time attack and goes to the start of the first out lap.
    static void Open(const Settings& settings) {
        SetOptions(settings);
        CreateGame(settings.kind);
        ASSERT_TRUE(Shows("TATopTen"));
        Answer();
    }
    static void DriveOutLap() {
        ASSERT_GE(Driving([] { return !Attack().IsRunStarted(); }, 30), 0);
    }
    static void DriveTo(StringRef state) {
        ASSERT_GE(Driving([=] { return Shows(state); }, 400), 0);
    }
    static void DriveRun() { DriveTo("TATopTen"); }
    static void Answer(i32 code = 1) {
        MessageQueue::Sender("").Post(Player().states.GetTopKey(), code);
        Steps(1);
    }

    static std::string SavedGhost(i32 slot = 0) {
        return savedBytes(
            [=](Output& stream) { EXPECT_TRUE(Mode().WriteGhostSlot(stream, "Anna", "Lap", slot)); });
    }
    static bool Load(std::string_view bytes, i32 slot) {
        BytesInput stream(bytes);
        return Mode().LoadGhostSlot(stream, slot);
    }
    // A saved ghost with this time in place of its own.
    static std::string Timed(GhostRecording recording, f32 time) {
        recording.times.lap = time;
        return recording.Pack("Anna", "");
    }
    // Moves the standing car to the right of the racing line, where it is.
    static void PutAside(f32 metres) {
        CarLogic& car = PlayersCar();
        car.dynamics.PlaceAt(car.Position() + car.dynamics.state.Right() * metres, car.dynamics.Heading());
    }
};

TEST_F(TimeAttack, OnStreetsAHardTouchOfAWallOrAWideLineSpoilsTheRun) {
    const auto goesWide = [](int steps) {
        const LineEdges& road = World().trackData.racingLines->edgeTable[PlayersCar().state.lineIndex];
        const f32 aside = road.positive + 1.2f - PlayersCar().tracking.lineOffset;
        PutAside(aside);
        Steps(steps);
        PutAside(-aside);
        Steps(1);
    };
    const std::tuple<const char*, std::function<void()>, bool> cases[] = {
        {"beyond the edge for a moment, twice",
         [&] {
             goesWide(4);
             goesWide(4);
         },
         false},
        {"beyond the edge", [&] { goesWide(8); }, true},
        {"into a wall",
         [] {
             RigidBodyState& body = PlayersCar().dynamics.state;
             body.velocity += body.Right() * 25;
             Steps(50);
         },
         true},
    };
    for (const auto& [name, happens, isSpoiled] : cases) {
        SCOPED_TRACE(name);
        SetOptions({});
        g_ServerOptions.track = StringRef("torremar").hash();
        CreateGame(GameKind::TimeAttack);
        Answer();
        DriveOutLap();
        Steps(50);
        EXPECT_FALSE(IsRed());
        Player().TakeControl();
        happens();
        EXPECT_EQ(IsRed(), isSpoiled);
    }
}

// All that a frame does for the player's controls.
void readControllers() {
    Thread::Sleep(20);
    PolledDevice::PollAll();
    static_cast<SceneObject*>(ReplayDirector::OfView(0))->PreUpdate(nullptr);
}

struct GhostCase {
    const char* name;
    bool byKeys;
    u8 rate;
    i32 climate;
};

void PrintTo(const GhostCase& row, std::ostream* out) { *out << row.name; }

class TimeAttackGhost : public TimeAttack, public testing::WithParamInterface<GhostCase> {};

TEST_P(TimeAttackGhost, RepeatsItsLapAlsoAfterItWasWrittenAndRead) {
    const GhostCase& lap = GetParam();
    Open({.rate = lap.rate, .climate = lap.climate});
    Attack().SetTrackRule(TAOptions::NoTrackRule);
    KeyDriver keys(PlayersCar());
    keys.eyes.Place(PlayersCar().dynamics, PlayersCar().state.lineIndex);
    keys.eyes.style.bendShare = lap.climate == Sunny ? 0.9f : 0.7f;
    keys.eyes.style.braking = lap.climate == Sunny ? 20 : 10;
    if (!lap.byKeys)
        Player().HandCarToAI();
    std::vector<v4f> way;
    for (int step = 0; step < 12'000 && TopTen().count == 0; ++step) {
        if (lap.byKeys && step % KeyDriver::reactionFrames == 0)
            keys.ChooseKeys();
        if (lap.byKeys)
            readControllers();
        Steps(1);
        if (!Attack().IsRunStarted())
            way.push_back(PlayersCar().Position());
    }
    for (const char* button : {"left", "right", "cross", "square"})
        KeyDriver::Hold(button, false);
    ASSERT_EQ(TopTen().count, 1u);
    const f32 time = TopTen().records[0].time;
    const std::string data = SavedGhost();
    std::printf("A lap of %.3f s packs into %zu bytes\n", time, data.size());
    EXPECT_LE(data.size(), 18'000u);
    ASSERT_TRUE(Load(data, 1));

    UntilShown("TATopTen");
    Answer();
    DriveOutLap();
    way.pop_back();  // beyond its last sample
    f32 farthest[2] = {};
    const u64 allocations = Memory::GetAllocationCount();
    for (const v4f place : way) {
        for (u32 slot : {0, 1})
            farthest[slot] = std::max(farthest[slot], length(GhostOf(slot).ghostCar.Position() - place));
        Player().HandCarToAI();
        PlayersCar().dynamics.Hold();  // its finish would stop the ghosts
        Steps(1);
    }
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
    for (u32 slot : {0, 1}) {
        EXPECT_LT(farthest[slot], 0.5f) << slot;
        EXPECT_NEAR(GhostOf(slot).RunTime(), time, 1e-3f) << slot;
        EXPECT_NEAR(GhostOf(slot).ghostCar.state.lastLap.lap, time, 0.02f) << slot;
        EXPECT_FALSE(GhostOf(slot).GetGhostCarSolid()) << slot;
    }
}

INSTANTIATE_TEST_SUITE_P(
    , TimeAttackGhost,
    testing::Values(GhostCase{"AIDry50", false, 50, Sunny}, GhostCase{"AIWet60", false, 60, HeavyRain},
                    GhostCase{"AIDry60", false, 60, Sunny}, GhostCase{"AIWet50", false, 50, HeavyRain},
                    GhostCase{"KeysDry50", true, 50, Sunny}, GhostCase{"KeysDry60", true, 60, Sunny},
                    GhostCase{"KeysWet50", true, 50, HeavyRain},
                    GhostCase{"KeysWet60", true, 60, HeavyRain}));

TEST_F(TimeAttack, ASpoiledRunLeavesNoRecordAndNoGhost) {
    const auto offTheTrack = [](f32 seconds) {  // in two excursions
        for (int stay = 0; stay < 2; ++stay) {
            Player().ResumeHumanDriving();
            const f32 aside =
                World().trackData.racingLines->edgeTable[PlayersCar().state.lineIndex].positive + 2 -
                PlayersCar().tracking.lineOffset;
            PutAside(aside);
            Steps(int(seconds / 2 * 50));
            PutAside(-aside);
            Steps(5);
        }
    };
    enum Outcome { Counts, TurnsRed, EndsTheTurn };
    const std::tuple<const char*, std::function<void()>, Outcome> cases[] = {
        {"0.9 s off the track", [&] { offTheTrack(0.9f); }, Counts},
        {"1.1 s off the track", [&] { offTheTrack(1.1f); }, TurnsRed},
        {"the pit lane",
         [] { PlayersCar().CallIntoPits(0), Until([] { return PlayersCar().IsInPitSequence(); }, 90); },
         TurnsRed},
        {"a short cut",
         [] {
             CarLogic& car = PlayersCar();
             car.dynamics.PlaceAt(
                 World().racingLine.points[World().racingLine.Wrap(car.state.lineIndex + 150)],
                 car.dynamics.Heading());
         },
         TurnsRed},
        {"the wrong way",
         [] {
             for (int back = 0; back < 110 && !Attack().IsRunStarted(); ++back, Steps(1)) {
                 CarLogic& car = PlayersCar();
                 car.dynamics.PlaceAt(
                     World().racingLine.points[World().racingLine.Wrap(car.state.lineIndex - 1)], 0);
             }
         },
         EndsTheTurn},
        {"a tipped car",
         [] {
             PutAside(0);
             RigidBodyState& body = PlayersCar().dynamics.state;
             body.rows = {body.Right() * -1, body.Up() * -1, body.Forward(), {0, 0, 0, 1}};
             body.position.y += 0.6f;
         },
         EndsTheTurn},
    };
    for (const auto& [name, happens, outcome] : cases) {
        SCOPED_TRACE(name);
        Open({});
        DriveOutLap();
        Steps(100);
        ASSERT_FALSE(IsRed());
        happens();
        Steps(2);
        EXPECT_EQ(IsRed(), outcome != Counts);
        EXPECT_EQ(Attack().IsRunStarted(), outcome == EndsTheTurn);
        if (outcome != EndsTheTurn)
            DriveRun();
        EXPECT_EQ(TopTen().count, u32(outcome == Counts));
        EXPECT_EQ(GhostOf(0).HasSamples(), outcome == Counts);
        EXPECT_EQ(Summary().runs[0].time > 0, outcome == Counts);
    }
}

TEST_F(TimeAttack, NobodySetsATimeBehindTheTopTen) {
    SetOptions({});
    CreateGame(GameKind::TimeAttack);
    ASSERT_GE(Until([] { return PlayersCar().state.lastLap.IsValid(); }, 120), 0);
    EXPECT_EQ(TopTen().count, 0u);
    Answer();
    EXPECT_EQ(PlayersCar().state.laps, -1);
    EXPECT_EQ(World().racingLine.PointsBetween(PlayersCar().state.lineIndex, World().trackData.finishPoint),
              600);
}

TEST_F(TimeAttack, GhostsAndWatchesLeaveARunAsItIs) {
    Open({});
    const auto timeOfRun = [](const std::function<void()>& before, const std::function<void()>& midway) {
        Send(ModeEvent::RestartTimeAttack);
        before();
        DriveOutLap();
        Steps(1000);
        midway();
        DriveRun();
        return Summary().runs[0].time;
    };
    const f32 alone = timeOfRun([] {}, [] {});
    const std::string data = SavedGhost();
    const auto loadTwo = [&] { Load(data, 1), Load(Timed(GhostOf(1).Kept(), alone + 1), 2); };
    EXPECT_EQ(timeOfRun(loadTwo, [] { EXPECT_TRUE(GhostOf(1).GetGhostCarSolid()); }), alone);

    const auto watch = [&] {
        const v4f ghostsPlace = GhostOf(1).ghostCar.Position();
        Send(ModeEvent::GhostReplay);
        EXPECT_EQ(Menu(), "0 23 ");
        EXPECT_EQ(Player().ViewedCar(), &GhostOf(1).ghostCar);
        Tap("right");
        EXPECT_EQ(Player().ViewedCar(), &GhostOf(2).ghostCar);
        EXPECT_FALSE(Load(data, 3));
        Steps(int(alone * 50) + 100);  // they have begun again
        EXPECT_TRUE(Player().ViewedCar()->state.solid);
        EXPECT_LT(Player().ViewedCar()->state.lapFraction, 0.1f);
        Send(ModeEvent::StopReplay);
        Send(ModeEvent::StopReplay);
        EXPECT_EQ(Player().ViewedCar(), &PlayersCar());
        EXPECT_EQ(length(GhostOf(1).ghostCar.Position() - ghostsPlace), 0);
    };
    EXPECT_EQ(timeOfRun(loadTwo, watch), alone);
    EXPECT_EQ(SavedGhost(), data);
}

TEST_F(TimeAttack, TwoPlayersTakeTurnsToTheSummary) {
    Open({.kind = GameKind::TimeAttackMultiplayer, .players = 2});
    EXPECT_EQ(World().cars.size(), 9u);
    EXPECT_EQ(Menu(), "0 3 13 16 19 ");
    const auto skipToSummary = [](int turns) {
        for (; turns > 0; --turns) {
            ASSERT_TRUE(Shows("TAPlayerBan"));
            ASSERT_EQ(PlayersCar().Index(), turns % 2);
            Send(ModeEvent::SkipTurn);
        }
        ASSERT_TRUE(Shows("TASummary"));
    };
    Send(ModeEvent::SkipTurn);
    DriveRun();
    EXPECT_EQ(Mode().PlayersGhostSlot(), 1);
    EXPECT_FALSE(GhostOf(0).HasSamples());
    Answer();
    const f32 time = Summary().runs[1].time;
    EXPECT_EQ(World().state.referenceLap.lap, GhostOf(1).RunTime());
    skipToSummary(18);
    EXPECT_EQ(Menu(), "0 3 13 15 16 ");
    EXPECT_EQ(Summary().runs[0].time, 0);
    EXPECT_EQ(Summary().runs[1].driver, g_ServerOptions.drivers[0].driver);

    Answer(22);
    EXPECT_EQ(Summary().runs[1].time, 0);
    EXPECT_FALSE(Mode().HasReplay());
    EXPECT_FALSE(World().state.referenceLap.IsValid());
    EXPECT_EQ(TopTen().records[0].time, time);
    skipToSummary(20);
    Answer(3);
    EXPECT_EQ(Mode().State(), ModeState::Ended);

    Script("j4exec.send_timeattack_results_to_profile()");
    Open({});
    EXPECT_EQ(TopTen().records[0].time, time);
    Open({.climate = HeavyRain});
    EXPECT_EQ(TopTen().count, 0u);
}

TEST_F(TimeAttack, TheSelectionsChooseGhostsAndMarkers) {
    Open({});
    DriveRun();
    const GhostRecording lap = GhostOf(0).Kept();
    GhostSlots slots;
    for (u32 slot = 0; slot < 6; ++slot)
        slots.Add(std::make_unique<Ghost>(GhostOf(slot).ghostCar, nullptr, 200));

    // The player's ghost is in slot 0. A marker in capitals means that its ghost plays; "-" is no marker, "k"
    // the one from before.
    const struct {
        u32 selection;
        std::vector<f32> times;  // 0: empty
        const char* markers;
    } cases[] = {
        {1, {82, 81, 0, 83}, "K0kKkk"},
        {6, {80, 81, 82}, "OB-kkk"},
        {6, {81, 80, 82, 83}, "OFB-kk"},
        {6, {83, 80, 81, 82, 84, 85}, "OF-AB-"},
        {6, {0, 81, 80}, "k-Fkkk"},
        {7, {81, 80, 82, 83, 84}, "kABBkk"},
        {7, {84, 80, 81, 82, 83}, "k--AAk"},
        {7, {0, 80, 81}, "k--kkk"},
        {3, {80, 81}, "kkkkkk"},
    };
    for (const auto& [selection, times, markers] : cases) {
        for (u32 slot = 0; slot < slots.Count(); ++slot) {
            Ghost& ghost = *slots.GetGhostSlot(slot);
            ghost.Reset();
            ghost.ghostCar.state.markerKind = 8;
            if (slot < times.size() && times[slot] > 0) {
                const std::string data = Timed(lap, times[slot]);
                BytesInput stream(data);
                ghost.ReadFromStream(stream);
            }
        }
        const u32 chosen = slots.ChooseGhosts(TAOptions::GhostSelection(selection), 0, 1);
        std::string found;
        for (u32 slot = 0; slot < slots.Count(); ++slot)
            found +=
                (chosen >> slot & 1 ? "0123ABFOK!" : "????abfok-")[GhostOf(slot).ghostCar.state.markerKind];
        EXPECT_EQ(found, markers) << selection;
    }
}

TEST_F(TimeAttack, AGhostThatIsRefusedLeavesItsSlotAsItWas) {
    Open({});
    DriveRun();
    const std::string data = SavedGhost();
    for (const i32 slot : {-1, 0, 6, 255})
        EXPECT_FALSE(Load(data, slot)) << slot;
    ASSERT_TRUE(Load(data, 5));
    savedBytes([](Output& stream) { EXPECT_FALSE(Mode().WriteGhostSlot(stream, "", "", 5)); });

    for (size_t length = 0; length < data.size() - 1; length += 1 + length / 2) {
        std::this_thread::sleep_for(
            std::chrono::milliseconds(110));  // at most ten such lines are printed in a second
        const std::string said = printed([&] { EXPECT_FALSE(Load(data.substr(0, length), 5)) << length; });
        EXPECT_EQ(std::ranges::count(said, '\n'), 1) << said;
        EXPECT_EQ(GhostOf(5).Name(), StringRef("Anna"));
    }

    // Every ghost that loads plays to its end.
    std::mt19937 random(1);
    for (i32 slot = 1, tries = 0; slot < 5 && tries < 400; ++tries) {
        std::string bytes = data;
        for (int i = 0; i < 2; ++i)
            bytes[random() % bytes.size()] = char(random());
        printed([&] { slot += Load(bytes, slot); });
    }
    ASSERT_TRUE(GhostOf(4).HasSamples());
    Send(ModeEvent::GhostReplay);
    Steps(int(GhostOf(5).Kept().samples.size()) + 50);
    EXPECT_LT(GhostOf(5).ghostCar.state.lapFraction, 0.1f);
}

TEST_F(TimeAttack, ATestIsWonOrLostAndLeavesTheProfileAlone) {
    using enum GameKind;
    const auto dawdle = [] {
        PlayersCar().dynamics.Hold();
        Steps(50 * 50);
        PlayersCar().dynamics.ReleaseHold();
    };
    const auto crash = [] { Player().DetachPieces(FrontWing); };
    const struct {
        const char* name;
        GameKind kind;
        u16 laps;
        std::function<void()> happens;
        const char* screen;
        bool hasTime;
    } cases[] = {
        {"the first lap wins", CareerSingleLapTurns, 3, [] {}, "TestWon", true},
        {"the second lap wins", CareerSingleLapTurns, 3, dawdle, "TestWon", true},
        {"too slow", CareerSingleLapTurns, 1, dawdle, "TestEnded", true},
        {"damage", CareerSingleLapTurns, 3, crash, "TestEnded", false},
        {"two laps win", CareerMultiLapTurn, 2, [] {}, "TestWon", true},
        {"two laps are too slow", CareerMultiLapTurn, 2, dawdle, "TestEnded", true},
        {"damage in two laps", CareerMultiLapTurn, 2, crash, "TestEnded", false},
        {"two laps are spoiled", CareerMultiLapTurn, 2, [] { PlayersCar().ResetOntoTrack(); }, "TestEnded",
         false},
    };
    for (const auto& [name, kind, laps, happens, screen, hasTime] : cases) {
        SCOPED_TRACE(name);
        Open({.kind = kind, .laps = laps});
        const f32 dry = std::exchange(World().weather.state.wetlevel, 1);  // a target within the AI's reach
        Attack().SetCareerTarget("Target", StringRef("studio").hash());
        World().weather.state.wetlevel = dry;
        const f32 target = World().state.referenceLap.lap;
        EXPECT_EQ(TopTen().records[0].time, target);
        DriveOutLap();
        Steps(100);
        happens();
        ASSERT_GE(Driving([] { return Shows("TestWon") || Shows("TestEnded"); }, 400), 0);
        EXPECT_TRUE(Shows(screen));
        Answer();
        EXPECT_EQ(Mode().State(), ModeState::Finishing);

        const Career::TestResult result = Career::runningTest().value();
        EXPECT_EQ(result.target, target);
        EXPECT_EQ(result.best > 0, hasTime);
        EXPECT_EQ(hasTime && result.best < target, screen == std::string("TestWon"));
        Script("j4exec.send_timeattack_results_to_profile()");
        EXPECT_EQ(GameConfig::current->profile.bestLapsOf(TrackIndex(), Sunny).count, 0u);
    }
}

TEST_F(TimeAttack, NeedsAPlayersCar) {
    SetOptions({.players = 0});
    EXPECT_TRUE(Refuses([] { CreateGame(GameKind::TimeAttack); }));
}

TEST_F(TimeAttack, TenGamesLeaveTheMemoryOfTwo) {
    int afterSecond = 0;
    for (int game = 1; game <= 10; ++game) {
        Open({});
        Frames(2);
        DestroyCurrentGame();
        freeRetiredTextures();  // as the menus' next frame does
        afterSecond = game == 2 ? Memory::GetUsedBytes() : afterSecond;
    }
    EXPECT_EQ(Memory::GetUsedBytes(), afterSecond);
}

}  // namespace
}  // namespace corvanta
