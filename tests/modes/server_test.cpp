#include "modes/server.h"

#include <gtest/gtest.h>

#include "core/memory/memory.h"
#include "tests/support/console.h"
#include "tests/support/published.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {
namespace {

TEST(Server, PublishesWhoRacesAndHowTheGameStands) {
    {
        TestRaceMode race({.cars = 3, .playerCar = 2, .clock = 100});
        const auto init = published<ServerInitBlock>("ServerInit");
        EXPECT_EQ(init.track, StringRef("ashdene").hash());
        EXPECT_EQ(init.carCount, 3);
        EXPECT_EQ(init.playerCount, 1);
        EXPECT_EQ(init.playerSlots[0], 2);
        EXPECT_STREQ(init.cars[2].carName, "car02");
        EXPECT_EQ(published<ServerBlock>("Server").state, ModeState::Created);
        EXPECT_EQ(published<ServerBlock>("Server").time, 100);

        race.Start();
        race.Run(50);
        EXPECT_EQ(published<ServerBlock>("Server").time, 101);
        race.Restart();
        EXPECT_EQ(published<ServerBlock>("Server").time, 100) << "the block follows the clock's leaps";
    }
    EXPECT_EQ(published<ServerBlock>("Server").state, ModeState::None);
    EXPECT_EQ(ComponentRegistry::instance().currentSeed, nullptr);
    GameClock::SetTime(0);  // nobody listens any more
}

TEST(Server, ChangesItsState) {
    using enum ModeState;
    using Change = void (Server::*)();
    const struct {
        const char* name;
        std::vector<Change> changes;
        ModeState state;
    } cases[] = {
        {"paused", {&Server::Pause}, Paused},
        {"resumed", {&Server::Pause, &Server::Resume}, Running},
        {"a lost controller outlasts a pause", {&Server::Stop, &Server::Pause}, Stopped},
        {"resumed with the controller", {&Server::Stop, &Server::Resume}, Running},
        {"finishing", {&Server::Finish}, Finishing},
        {"the end is final", {&Server::End, &Server::Pause, &Server::Stop, &Server::Resume}, Ended},
        {"but for a player's pause", {&Server::End, &Server::PauseFromDriver, &Server::Resume}, Running},
    };
    TestRaceMode race({.cars = 1});
    for (const auto& [name, changes, state] : cases) {
        race.Server::Start();
        for (const Change change : changes)
            (race.*change)();
        EXPECT_EQ(race.State(), state) << name;
        const f32 before = GameClock::Time();
        race.Update();
        EXPECT_EQ(GameClock::Time() > before, state == Running) << name;
    }
}

TEST(Server, OffersAReplayOfMoreThanSixtyFrames) {
    TestRaceMode race({.cars = 1});
    race.Start();
    race.Run(1 + 60);  // the first step takes the key state
    EXPECT_FALSE(race.HasReplay());
    race.Run(1);
    EXPECT_TRUE(race.HasReplay());
    race.Run(2000);
    EXPECT_GE(race.Recorder().FrameCount(), 480u);
    EXPECT_LT(race.Recorder().FrameCount(), 960u);
}

TEST(Server, CheatsForAKnownPlayerOnly) {
    TestRaceMode race({.cars = 3, .playerCar = 1});
    race.Start();
    EXPECT_EQ(race.GetPausedDriverName(), StringRef("none"));
    race.GotoLastLap(race.GetPausedDriverName());
    EXPECT_EQ(race.Car(1).state.laps, -1);

    race.Player().RequestPause();
    race.SendToLastLap(race.GetPausedDriverName());
    EXPECT_EQ(race.Car(0).state.laps, 4);
    EXPECT_EQ(race.Car(1).state.laps, 4);
    EXPECT_EQ(race.Car(2).state.laps, -1);

    race.ToggleAIControl("PLAYER0");
    EXPECT_TRUE(race.Car(1).IsAutoDriven());
    race.RetireDriver("player0");
    race.Resume();
    race.Run(2);
    EXPECT_EQ(race.Car(1).state.raceState, RaceState::Retired);
}

TEST(Server, RefusesAGameThatCannotBePlayed) {
    const struct {
        const char* line;
        void (*change)(ServerOptions&);
    } cases[] = {
        {"there is no track", [](ServerOptions& options) { options.track = {7}; }},
        {"no cars on the grid", [](ServerOptions& options) { options.carCount = 0; }},
        {"more than 20 cars", [](ServerOptions& options) { options.carCount = 21; }},
    };
    for (const auto& [line, change] : cases) {
        Console console;
        EXPECT_FALSE(TestRaceMode({.change = change}).IsReady());
        const std::string text = console.text();
        EXPECT_NE(text.find(line), text.npos) << text;
        EXPECT_TRUE(ComponentRegistry::instance().Components().empty());
    }
    EXPECT_TRUE(TestRaceMode({.cars = 1}).IsReady());
}

TEST(Server, AllocatesNothingInARace) {
    TestRaceMode race({.laps = 2, .stopLap = 1, .playerCar = 7});
    race.Start();
    race.Player().ReleaseControl();
    race.Run(1);

    const u64 before = Memory::GetAllocationCount();
    race.Run(2000);
    race.Car(3).dynamics.ApplyFailure(EndOfRun);
    race.Car(12).Disqualify(1);
    race.Run(8000);
    race.ShowReplay();
    race.Run(1000);
    race.LeaveReplay();
    EXPECT_TRUE(race.RunUntil([&] { return race.Results().IsComplete(); }, 200));
    EXPECT_EQ(Memory::GetAllocationCount(), before);
    EXPECT_TRUE(race.Car(3).IsOut());
    EXPECT_EQ(race.Car(0).pit.NextStop(), 1) << "it has stopped";
}

TEST(Server, LeavesNothingBehind) {
    const auto playAGame = [] {
        TestRaceMode race({.playerCar = 4});
        race.Start();
        race.Run(100);
        race.ShowReplay();
        race.Run(10);
    };
    const auto blocks = [] {
        const std::string report = printed(DataRegistry::Report);
        return std::ranges::count(report, '\n');
    };
    printed(playAGame);
    printed(playAGame);
    const auto blocksBefore = blocks();
    const int bytesBefore = Memory::GetUsedBytes();
    for (int game = 3; game <= 10; ++game)
        printed(playAGame);
    EXPECT_EQ(Memory::GetUsedBytes(), bytesBefore);
    EXPECT_EQ(blocks(), blocksBefore);
    EXPECT_TRUE(ComponentRegistry::instance().Components().empty());
}

}  // namespace
}  // namespace corvanta
