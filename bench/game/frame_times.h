#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <vector>

#include "tests/support/sample_game.h"

namespace corvanta {

inline f64 millisecondsOf(const auto& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<f64, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Goes on to the next frame to be timed; every tenth step has one. The frame before it isn't timed, but what
// is left of its drawing counts for the timed one.
inline void stepToNextFrame() {
    sample_game::Steps(8);
    sample_game::Frames(1);
}

// Times one frame of the running game in each iteration, and reports their spread. What `between` does isn't
// timed. Returns the milliseconds of each frame in order.
inline std::vector<f64> timeFrames(benchmark::State& run, const auto& between) {
    std::vector<f64> times;
    for (auto _ : run) {
        times.push_back(millisecondsOf([] { sample_game::Frames(1); }));
        run.SetIterationTime(times.back() / 1000);
        between();
    }
    std::vector<f64> sorted = times;
    std::ranges::sort(sorted);
    run.counters["median ms"] = sorted[sorted.size() / 2];
    run.counters["99th percentile ms"] = sorted[sorted.size() * 99 / 100];
    run.counters["worst ms"] = sorted.back();
    return times;
}

}  // namespace corvanta
