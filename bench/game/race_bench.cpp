#include <benchmark/benchmark.h>

#include <algorithm>

#include "bench/game/frame_times.h"
#include "game/current_game.h"
#include "platform/testing.h"
#include "tests/support/sample_game.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

using namespace sample_game;

// The loop of race.lub.
void GameWithoutPictures(benchmark::State& run) {
    Start();
    f64 simulated = 0;
    for (auto _ : run) {
        run.PauseTiming();
        Create(GameKind::Spectator);
        const f64 start = GameClock::ExactTime();
        run.ResumeTiming();
        Steps(50'000);
        simulated += GameClock::ExactTime() - start;
    }
    DestroyCurrentGame();
    run.counters["times real time"] = benchmark::Counter(simulated, benchmark::Counter::kIsRate);
}
BENCHMARK(GameWithoutPictures)->Unit(benchmark::kSecond)->Iterations(1);

// Creates a game of 20 cars, with or without the frames up to the first picture.
void GameCreation(benchmark::State& run) {
    Start(Video::Pictures);
    for (auto _ : run) {
        Create(GameKind::Custom1P);
        Frames(int(run.range(0)));
        run.PauseTiming();
        DestroyCurrentGame();
        run.ResumeTiming();
    }
}
BENCHMARK(GameCreation)
    ->ArgName("frames")
    ->Arg(0)
    ->Arg(2)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(3)
    ->UseRealTime();

// The AI drives the player's car once round the track, from last on the grid. Every tenth step has a frame.
void GameFrames(benchmark::State& run) {
    Start(Video::Pictures);
    platform::testing::drawThreads(int(run.range(0)));
    Script(
        "local driver, team = game.grid(20) game.playerdriver(driver) game.playerteam(team) "
        "j4exec.set_options_from_fe()");
    g_ServerOptions.forceAIControl = true;
    Script("j4exec.create_game(game.mode_custom_race_1p)");
    Frames(3);

    std::vector<f64> times = timeFrames(run, stepToNextFrame);
    DestroyCurrentGame();
    constexpr int gridFrames = 30;
    std::sort(times.begin(), times.begin() + gridFrames);
    run.counters["grid ms"] = times[gridFrames / 2];
}
BENCHMARK(GameFrames)
    ->ArgName("threads")
    ->Arg(1)
    ->Arg(2)
    ->Arg(8)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(500)
    ->UseManualTime();

// A full page of the results, with the last cars still on their way to the finish.
void ResultsBoardFrames(benchmark::State& run) {
    Start();
    platform::testing::drawThreads(int(run.range(0)));
    Script("game.racedistance(game.difficulty(), 0.02)");
    const PlayerDriver& player = *Create(GameKind::Spectator).DriverAt(0);
    while (player.states.GetTopKey() != StringRef("raceResults").hash())
        Steps(1);
    Frames(30);
    SetVideo(Video::Pictures);
    for (auto _ : run)
        Frames(1);
    DestroyCurrentGame();
}
BENCHMARK(ResultsBoardFrames)
    ->ArgName("threads")
    ->Arg(2)
    ->Arg(8)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(300)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

void CeremonyFrames(benchmark::State& run, const char* start) {
    Start(Video::Pictures);
    platform::testing::drawThreads(int(run.range(0)));
    Create(GameKind::Spectator);
    Frames(2);
    run.counters["first picture ms"] = millisecondsOf([&] {
        Script(start);
        Frames(2);
    });
    for (auto _ : run)
        Frames(1);
    DestroyCurrentGame();
}
BENCHMARK_CAPTURE(CeremonyFrames, grid walk, "game.start_GridWalk()")
    ->ArgName("threads")
    ->Arg(2)
    ->Arg(8)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(350)
    ->MeasureProcessCPUTime()
    ->UseRealTime();
BENCHMARK_CAPTURE(CeremonyFrames, podium, "game.start_Podium()")
    ->ArgName("threads")
    ->Arg(2)
    ->Arg(8)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(350)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

}  // namespace
}  // namespace corvanta
