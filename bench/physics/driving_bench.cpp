#include <benchmark/benchmark.h>

#include "tests/support/car_world.h"
#include "tests/support/sample_circuit.h"
#include "world/state_snapshot.h"

namespace corvanta {
namespace {

// Twenty cars in pairs on the sample circuit's main straight, at 40 m/s and with full throttle.
struct Field {
    Field() {
        for (int i = 0; i < int(cars.size()); ++i) {
            cars[i]->PlaceAt({i % 2 ? 3.0f : -3.0f, 0, 20 + 25.0f * f32(i / 2), 0}, 0);
            SetRolling(*cars[i], 40);
        }
    }

    void Step() {
        for (const auto& car : cars)
            car->SetControls({.throttle = 127});
        circuit.world.Step();
    }

    // Measures a game step of 20 ms in each iteration. The race begins anew after `stepsInRace` steps.
    void Measure(benchmark::State& state, int stepsInRace) {
        StateSnapshot start(ComponentRegistry::instance());
        start.Capture();
        int step = 0;
        for (auto _ : state) {
            if (++step == stepsInRace) {
                state.PauseTiming();
                start.Restore();
                step = 0;
                state.ResumeTiming();
            }
            Step();
        }
        const f64 subSteps = f64(circuit.world.subSteps) * f64(cars.size());
        state.counters["car and sub-step"] = {
            subSteps, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert};
    }

    SampleCircuit circuit;
    const std::vector<std::unique_ptr<CarDynamics>> cars = circuit.NewField();
};

void twentyCars(benchmark::State& state) {
    Field field;
    field.circuit.world.subSteps = u32(state.range(0));
    field.Measure(state, 400);
}
BENCHMARK(twentyCars)->Name("twenty cars, sub-steps")->Arg(4)->Arg(3)->Unit(benchmark::kMicrosecond);

void twentyWrecks(benchmark::State& state) {
    Field field;
    for (const auto& car : field.cars)
        car->DetachPieces(AllParts);
    field.Measure(state, 50);  // while all pieces move
}
BENCHMARK(twentyWrecks)->Name("twenty cars and their 140 pieces")->Unit(benchmark::kMicrosecond);

void capture(benchmark::State& state) {
    const Field field;
    StateSnapshot snapshot(ComponentRegistry::instance());
    for (auto _ : state)
        snapshot.Capture();
}
BENCHMARK(capture)->Name("capturing twenty cars")->Unit(benchmark::kMicrosecond);

void restore(benchmark::State& state) {
    const Field field;
    StateSnapshot snapshot(ComponentRegistry::instance());
    snapshot.Capture();
    for (auto _ : state)
        snapshot.Restore();
}
BENCHMARK(restore)->Name("restoring twenty cars")->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace corvanta
