#include <benchmark/benchmark.h>

#include <vector>

#include "bench/engine.h"
#include "core/memory/memory.h"
#include "database/championship.h"
#include "database/driver.h"
#include "database/team.h"
#include "game/init_task.h"
#include "physics/parameters/dynamics_database.h"

namespace corvanta {
namespace {

// The start-up step that loads the databases from the sample disc. A program can run it only once.
void InitTask(benchmark::State& state) {
    startEngine();
    const int usedBefore = Memory::GetUsedBytes();
    for (auto _ : state)
        RunInitTask();
    state.counters["KB kept"] = (Memory::GetUsedBytes() - usedBefore) / 1024;
}
BENCHMARK(InitTask)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

// The figures of all cars, from their prepared file and from the data files of all records.
void CarsFromPreparedFile(benchmark::State& state) {
    startEngine();
    RunInitTask();
    for (auto _ : state)
        DynamicsDatabase();
}
BENCHMARK(CarsFromPreparedFile)->UseRealTime()->Unit(benchmark::kMillisecond);

void CarsFromDataFiles(benchmark::State& state) {
    startEngine();
    RunInitTask();
    for (auto _ : state)
        DynamicsDatabase::Prepare();
}
BENCHMARK(CarsFromDataFiles)->UseRealTime()->Unit(benchmark::kMillisecond);

// A season's last round with 20 cars: entries, grid, results and both rankings.
void ChampionshipRound(benchmark::State& state) {
    startEngine();
    RunInitTask();
    std::vector<ChampionshipEntry> entries;
    for (int car = 0; car < 20; ++car)
        entries.push_back({g_Drivers[car].name.hash(), g_Teams[car / 2].name.hash()});

    Championship season;
    const auto race = [&] {
        season.SetRoundEntries(entries);
        season.StartRound();
        for (int place = 0; place < 20; ++place) {
            season.SetGridPosition(entries[place].driver, place);
            season.AddResult(entries[place].driver, place, {});
        }
        season.EndRound();
    };
    for (int round = 0; round < 17; ++round)
        race();
    const Championship beforeTheLast = season;

    const u64 allocations = Memory::GetAllocationCount();
    for (auto _ : state) {
        season = beforeTheLast;
        race();
    }
    state.counters["allocations"] = double(Memory::GetAllocationCount() - allocations);
}
BENCHMARK(ChampionshipRound);

}  // namespace
}  // namespace corvanta
