#include <benchmark/benchmark.h>

#include "render/display.h"
#include "render/renderer.h"

namespace corvanta {
namespace {

void BM_ClearedFrame(benchmark::State& run) {
    Renderer::Init(3, 0, 2, 880000);
    Renderer::InitTextureMemory();
    for (auto _ : run) {
        Display::BeginFrame(true);
        Display::Present();
        Renderer::Flush();
    }
}
BENCHMARK(BM_ClearedFrame)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace corvanta
