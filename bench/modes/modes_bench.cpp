#include <benchmark/benchmark.h>

#include "tests/support/test_race_mode.h"

// A mode of 20 cars should be built in at most 0.3 s.
namespace corvanta {
namespace {

void buildMode(benchmark::State& state) {
    TestRaceMode();  // the databases are loaded once
    for (auto _ : state)
        TestRaceMode().Start();
}
BENCHMARK(buildMode)
    ->Name("a mode of 20 cars, built, started and deleted")
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);

void stepMode(benchmark::State& state) {
    TestRaceMode race({.laps = 50});
    race.Start();
    race.Run(1000);
    for (auto _ : state)
        race.Update();
}
BENCHMARK(stepMode)
    ->Name("a step of 20 cars with AI, physics and recorder")
    ->Iterations(20'000)
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace corvanta
