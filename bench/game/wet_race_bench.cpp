#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

#include "game/current_game.h"
#include "platform/testing.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

// Last of 20 cars in heavy rain, the AI driving, a second before the start.
void waitOnWetGrid() {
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
    Frames(330);
}

// The frames between those that are timed are made but not drawn, so that the spray is as thick as in play.
void timeWetFrames(benchmark::State& run, int framesBetween) {
    platform::testing::drawThreads(int(run.range(0)));
    SetVideo(Video::Pictures);
    Frames(2);
    std::vector<f64> times;  // ms
    for (auto _ : run) {
        SetVideo(Video::Pictures);
        const auto start = std::chrono::steady_clock::now();
        Frames(1);
        const std::chrono::duration<f64> taken = std::chrono::steady_clock::now() - start;
        run.SetIterationTime(taken.count());
        times.push_back(taken.count() * 1000);
        SetVideo(Video::Blind);
        Frames(framesBetween);
    }
    DestroyCurrentGame();
    std::ranges::sort(times);
    run.counters["median ms"] = times[times.size() / 2];
    run.counters["99th percentile ms"] = times[times.size() * 99 / 100];
    run.counters["worst ms"] = times.back();
}

void onOneTwoAndEightThreads(benchmark::internal::Benchmark* frames) {
    frames->ArgName("threads")->Arg(1)->Arg(2)->Arg(8)->Unit(benchmark::kMillisecond)->UseManualTime();
}

// Every fifth frame of 100 seconds.
void WetLapFrames(benchmark::State& run) {
    waitOnWetGrid();
    timeWetFrames(run, 4);
}
BENCHMARK(WetLapFrames)->Apply(onOneTwoAndEightThreads)->Iterations(1000);

void WetStartFromPod(benchmark::State& run) {
    waitOnWetGrid();
    timeWetFrames(run, 0);
}
BENCHMARK(WetStartFromPod)->Apply(onOneTwoAndEightThreads)->Iterations(500);

void WetStartFromCockpit(benchmark::State& run) {
    waitOnWetGrid();
    Tap("triangle");
    timeWetFrames(run, 0);
}
BENCHMARK(WetStartFromCockpit)->Apply(onOneTwoAndEightThreads)->Iterations(500);

}  // namespace
}  // namespace corvanta
