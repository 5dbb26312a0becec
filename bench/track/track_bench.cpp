#include <benchmark/benchmark.h>

#include "database/track.h"
#include "tests/support/lapping_cars.h"

// A track should load in at most three times what its files take to be opened, unpacked and dropped again.
namespace corvanta {
namespace {

const Track& sampleTrack() {
    LoadSampleDatabases();
    return *g_Tracks.FindByName("ashdene");
}

void readTrackFiles(benchmark::State& state) {
    const String stem = sampleTrack().model;
    std::vector<String> files;
    for (const char* const ending : {".sod", ".crv", ".tce", ".seg", ".aid", ".pos"})
        files.emplace_back(stem, ending);
    for (int entry = -1; entry < RacingLine::entryCount; entry++)
        for (const char* const ending : {".iol", ".pov", ".vop", ".oov", ".iov"})
            files.emplace_back(entry < 0 ? stem : RacingLine::VectorFileName(entry, stem), ending);
    for (auto _ : state)
        for (const String& file : files) {
            int size = 0;
            benchmark::DoNotOptimize(Input::load(file, size));
        }
    state.counters["files"] = f64(files.size());
}
BENCHMARK(readTrackFiles)
    ->Name("files of a track, read and dropped")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

void loadTrack(benchmark::State& state) {
    const Track& record = sampleTrack();
    for (auto _ : state)
        TrackData().Load(record);
}
BENCHMARK(loadTrack)->Name("a track, loaded and dropped")->UseRealTime()->Unit(benchmark::kMillisecond);

void findNearestPoints(benchmark::State& state) {
    const SampleCircuit circuit;
    const TrackLine& line = *circuit.track.racingLine;
    constexpr int cars = 20;
    for (auto _ : state)
        for (int car = 0; car < cars; car++)
            benchmark::DoNotOptimize(line.FindNearestPointAtHeight(line.points[car * 200]));
    using benchmark::Counter;
    state.counters["point"] = {f64(cars * line.pointCount),
                               Counter::kIsIterationInvariantRate | Counter::kInvert};
}
BENCHMARK(findNearestPoints)->Name("nearest points of twenty cars, by search")->Unit(benchmark::kMicrosecond);

void driveTwentyCars(benchmark::State& state) {
    SampleCircuit circuit;
    LappingCars cars(circuit);
    for (auto _ : state)
        for (int step = 0; step < 50; step++)
            cars.Step();
    using benchmark::Counter;
    state.counters["times real time"] = {1, Counter::kIsIterationInvariantRate};
}
BENCHMARK(driveTwentyCars)->Name("twenty cars lapping, a second")->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace corvanta
