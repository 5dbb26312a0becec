#include <benchmark/benchmark.h>

#include "core/memory.h"
#include "modes/session/init_task.h"
#include "physics/dynamics_database.h"
#include "startup.h"
#include "tests/sample_disc.h"

namespace corvanta {
namespace {

void mountDisc() {
    static const bool mounted = (mountSampleDisc(), CreateGameSingletons(), true);
    (void)mounted;
}

// The step of the start that loads the databases from the sample disc. It runs once in a program.
void InitTask(benchmark::State& state) {
    mountDisc();
    const int usedBefore = Memory::GetUsedBytes();
    for (auto _ : state)
        RunInitTask();
    state.counters["KB kept"] = (Memory::GetUsedBytes() - usedBefore) / 1024;
}
BENCHMARK(InitTask)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

// The figures of all cars, from their prepared file and from the data files of all records.
void CarsFromPreparedFile(benchmark::State& state) {
    mountDisc();
    RunInitTask();
    for (auto _ : state)
        DynamicsDatabase();
}
BENCHMARK(CarsFromPreparedFile)->UseRealTime()->Unit(benchmark::kMillisecond);

void CarsFromDataFiles(benchmark::State& state) {
    mountDisc();
    RunInitTask();
    for (auto _ : state)
        DynamicsDatabase::Prepare();
}
BENCHMARK(CarsFromDataFiles)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace corvanta
