#include <benchmark/benchmark.h>

#include "bench/engine.h"
#include "render/display.h"
#include "render/renderer.h"

namespace corvanta {
namespace {

void ClearedFrame(benchmark::State& run) {
    startEngine();
    for (auto _ : run) {
        Display::BeginFrame(true);
        Display::Present();
        Renderer::Flush();
    }
}
BENCHMARK(ClearedFrame)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace corvanta
