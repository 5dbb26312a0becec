#include <benchmark/benchmark.h>

#include "core/memory.h"
#include "modes/session/init_task.h"
#include "startup.h"
#include "tests/booted_iop.h"

// The step of the start that loads the databases from the sample disc. It runs once in a program.
namespace corvanta {
namespace {

void InitTask(benchmark::State& state) {
    bootedIOP();
    MountArchives({});
    CreateGameSingletons();
    const int usedBefore = Memory::GetUsedBytes();
    for (auto _ : state)
        RunInitTask();
    state.counters["KB kept"] = (Memory::GetUsedBytes() - usedBefore) / 1024;
}
BENCHMARK(InitTask)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace corvanta
