#include <benchmark/benchmark.h>

#include "bench/engine.h"
#include "tests/support/landscape_scene.h"

namespace corvanta {
namespace {

// A frame of sky and landscape from a driver's seat: at the back of the grid, before the hairpin, in the
// wood, and towards the village.
void LandscapeFrame(benchmark::State& run) {
    startEngine();
    LandscapeScene scene;
    const f64 station = f64(run.range(0));
    scene.Look({{station, 0}, 1.2}, {{station + 60, 0}, 1});
    platform::testing::drawThreads(int(run.range(1)));
    for (auto _ : run)
        scene.Draw();
}
BENCHMARK(LandscapeFrame)
    ->ArgNames({"station", "threads"})
    ->ArgsProduct({{80, 1420, 1960, 4050}, {1, 2, 8}})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

void LandscapeLoading(benchmark::State& run) {
    startEngine();
    LandscapeScene scene;
    for (auto _ : run) {
        scene.landscape.reset();
        scene.landscape = Landscape::CreateForTrack("tracks/ashdene/ash", false);
    }
}
BENCHMARK(LandscapeLoading)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace corvanta
