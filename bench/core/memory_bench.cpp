#include <benchmark/benchmark.h>

#include <cstdlib>
#include <random>
#include <vector>

#include "core/memory/memory.h"

namespace {

using platform::u32;

constexpr int steps = 1'000'000;

struct Step {
    u32 block, size;
};

// Each step replaces one of the live blocks. Most sizes are those of objects and short texts, one in
// sixteen is a buffer of up to 4 KB.
std::vector<Step> mixedSteps(int live) {
    std::mt19937 random(1);
    std::vector<Step> all(steps);
    for (Step& step : all)
        step = {u32(random() % live), u32(1 + random() % (random() % 16 ? 256 : 4096))};
    return all;
}

template <auto allocate, auto release>
void replaceBlocks(benchmark::State& state) {
    const std::vector<Step> all = mixedSteps(state.range(0));
    std::vector<void*> blocks(state.range(0));
    for (void*& block : blocks)
        block = allocate(256);
    for (auto _ : state)
        for (const Step& step : all) {
            release(blocks[step.block]);
            blocks[step.block] = allocate(step.size);
            *static_cast<char*>(blocks[step.block]) = 1;
        }
    for (void* const block : blocks)
        release(block);
}

BENCHMARK(replaceBlocks<corvanta::Memory::Alloc, corvanta::Memory::Free>)
    ->Name("a million blocks replaced/Memory")
    ->Arg(2'000)
    ->Arg(20'000)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(replaceBlocks<std::malloc, std::free>)
    ->Name("a million blocks replaced/malloc")
    ->Arg(2'000)
    ->Arg(20'000)
    ->Unit(benchmark::kMillisecond);

}  // namespace
