#include <benchmark/benchmark.h>

#include "bench/game/frame_times.h"
#include "game/current_game.h"
#include "platform/testing.h"
#include "race/pit/pit_anim_sync_state.h"
#include "scenery/pit_crew/pit_crew_scene.h"
#include "session/race_session.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

// The AI drives the player's car, the last of 20 in heavy rain.
void createWetRace() {
    Start();
    Script("j4exec.set_options_from_fe() j4exec.set_options_from_xml('wet')");
    ServerOptions& options = g_ServerOptions;
    const u8 lastPlace = options.carCount - 1;
    ServerOptions::Entry &player = options.drivers[options.playerControlled[0]],
                         &last = options.drivers[lastPlace];
    std::swap(player, last);
    std::swap(player.carName, last.carName);
    options.playerControlled[0] = lastPlace;
    options.forceAIControl = true;
    Script("j4exec.create_game(game.mode_custom_race_1p)");
}

void waitOnWetGrid() {  // until a second before the start
    createWetRace();
    Frames(330);
}

void timeWetFrames(benchmark::State& run, const auto& between) {
    platform::testing::drawThreads(int(run.range(0)));
    SetVideo(Video::Pictures);
    Frames(2);
    timeFrames(run, between);
    SetVideo(Video::Blind);
    DestroyCurrentGame();
}

void onOneTwoAndEightThreads(benchmark::internal::Benchmark* frames) {
    frames->ArgName("threads")->Arg(1)->Arg(2)->Arg(8)->Unit(benchmark::kMillisecond)->UseManualTime();
}

// Every fifth frame of 100 seconds. The others are made but not drawn, so that the spray is as thick as in
// play.
void WetLapFrames(benchmark::State& run) {
    waitOnWetGrid();
    timeWetFrames(run, [] {
        SetVideo(Video::Blind);
        Frames(3);
        SetVideo(Video::Pictures);
        Frames(1);
    });
}
BENCHMARK(WetLapFrames)->Apply(onOneTwoAndEightThreads)->Iterations(1000);

void WetStartFromPod(benchmark::State& run) {
    waitOnWetGrid();
    timeWetFrames(run, [] {});
}
BENCHMARK(WetStartFromPod)->Apply(onOneTwoAndEightThreads)->Iterations(500);

void WetStartFromCockpit(benchmark::State& run) {
    waitOnWetGrid();
    Tap("triangle");
    timeWetFrames(run, [] {});
}
BENCHMARK(WetStartFromCockpit)->Apply(onOneTwoAndEightThreads)->Iterations(500);

// Eight seconds, starting when the car stops in its box. The race is shown as part of a weekend, so that it
// has a pit crew.
void WetStopFromCockpit(benchmark::State& run) {
    createWetRace();
    RaceSession& session = *RaceSession::current;
    session.options.kind = GameKind::RaceWeekend;
    session.RaceScene();
    Script("game.start_Pitcrew()");
    Frames(1000);
    Tap("triangle");

    const RaceWorld& world = Server::current->World();
    CarLogic& car = *Server::current->DriverAt(0)->ControlledCar();
    const auto framesUntil = [&](RaceState state) {
        for (int frame = 0; frame < 3000 && car.state.raceState != state; frame++)
            Frames(1);
    };
    car.PlaceOnLine(world.racingLine.Wrap(world.trackData.pitEntryPoint - 40));
    car.dynamics.SetFuel(5);
    car.CallIntoPits(0);
    framesUntil(RaceState::Pitting);
    PitAnimSyncState service;
    service.Start(car);
    framesUntil(RaceState::InBox);
    if (car.state.raceState != RaceState::InBox || !session.GetPitCrew()->Crew().Stop().car)
        return run.SkipWithError("the crew has no stop");
    timeWetFrames(run, [] {});
    service.End();
}
BENCHMARK(WetStopFromCockpit)->Apply(onOneTwoAndEightThreads)->Iterations(400);

}  // namespace
}  // namespace corvanta
