#include <benchmark/benchmark.h>

#include "platform/display.h"

namespace {

void PresentAPicture(benchmark::State& state) {
    platform::display::Readout readout = platform::display::defaultReadout(512, 512, 0);
    platform::display::enable1.set(readout.pmode, 1);
    for (auto _ : state)
        platform::display::show(readout);
}
BENCHMARK(PresentAPicture)->Unit(benchmark::kMicrosecond);

}  // namespace
