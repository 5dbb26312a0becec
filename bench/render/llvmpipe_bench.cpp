#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>

#include "bench/engine.h"
#include "bench/render/llvmpipe_scene.h"
#include "platform/testing.h"
#include "render/display.h"

namespace corvanta {
namespace {

template <class Work>
f64 secondsOf(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<f64>(std::chrono::steady_clock::now() - start).count();
}

// The share of pixels that look different: hardly any but those on edges.
f64 shareOfDifferent(const std::vector<u32>& a, const std::vector<u32>& b) {
    int different = 0;
    for (size_t i = 0; i < a.size(); ++i) {
        int most = 0;
        for (const u32 shift : {0, 8, 16})
            most = std::max(most, std::abs(int(a[i] >> shift & 0xFF) - int(b[i] >> shift & 0xFF)));
        different += most > 24;
    }
    return different / f64(a.size());
}

// Each picture is drawn by us and then by llvmpipe, under the same conditions. The time is ours.
void TurntableBesideLlvmpipe(benchmark::State& run) {
    TurntableScene& scene = turntable();
    const int threads = int(run.range(0));
    platform::testing::drawThreads(threads);
    scene.Draw();
    LlvmpipeScene theirs(scene, threads);
    if (!theirs.Works()) {
        run.SkipWithError("llvmpipe is missing: libegl-mesa0 and libgl1-mesa-dri have it");
        return;
    }
    f64 ourTime = 0, theirTime = 0;
    for (auto _ : run) {
        ++scene.picture;
        const f64 time = secondsOf([&] { scene.Draw(); });
        run.SetIterationTime(time);
        ourTime += time;
        theirTime += secondsOf([&] { theirs.Draw(); });
    }
    run.counters["llvmpipe_ms"] = theirTime * 1000 / f64(run.iterations());
    run.counters["ratio"] = ourTime / theirTime;
    Display::Present();  // the other buffer
    Display::Present();
    run.counters["different"] = shareOfDifferent(platform::testing::frame().pixels, theirs.Pixels());
}
BENCHMARK(TurntableBesideLlvmpipe)
    ->ArgName("threads")
    ->Arg(1)
    ->Arg(8)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();

}  // namespace
}  // namespace corvanta
