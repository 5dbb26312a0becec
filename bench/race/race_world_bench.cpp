#include <benchmark/benchmark.h>

#include "tests/support/staged_race.h"

// A step of the race world with 20 cars, without their drivers and their physics, should take at most 15 us.
namespace corvanta {
namespace {

// This includes the time to move the cars.
void updateRaceWorld(benchmark::State& state) {
    StagedRace race(maxRaceCars);
    race.StartFlying();
    f32 way = 1000;
    for (auto _ : state) {
        way = std::fmod(way + 1.2f, race.LapLength());
        for (CarLogic* car : race.world->cars)
            race.Put(*car, way - 250 * f32(car->Index()));
        race.Step();
    }
}
BENCHMARK(updateRaceWorld)->Name("a step of the race world, 20 cars")->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace corvanta
