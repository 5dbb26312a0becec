#include <benchmark/benchmark.h>

#include "bench/engine.h"
#include "platform/testing.h"
#include "render/display.h"

namespace corvanta {
namespace {

// A car close to the eye and one further away: a whole frame but for the wait for the screen.
void Turntable(benchmark::State& run) {
    TurntableScene& scene = turntable();
    platform::testing::drawThreads(int(run.range(0)));
    for (auto _ : run) {
        scene.Draw();
        Display::Present();
        ++scene.picture;
    }
}
BENCHMARK(Turntable)->ArgName("threads")->Arg(1)->Arg(8)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace corvanta
