#include <benchmark/benchmark.h>

#include <chrono>
#include <random>

#include "core/streams/memory_streams.h"
#include "database/geometry/sod_mesh.h"
#include "sample/gen/circuit/ground_mesh.h"
#include "tests/support/paths.h"
#include "tests/support/traffic.h"

// The most frequent query of the physics: the ground under a point that has moved on a little. The search
// without a hint should take at least 1,000 times as long.
namespace {

using namespace corvanta;

const samplegen::Circuit& circuit() {
    static const samplegen::Circuit circuit(sourcePath("sample/circuits/ashdene"));
    return circuit;
}

const SodMesh& ground() {
    static const SodMesh* const mesh = [] {
        const std::string file = samplegen::groundOf(circuit()).file();
        const InputMemSource source("ground.sod", file.data(), int(file.size()), "ground");
        SodMesh* const loaded = new SodMesh;
        loaded->Load("ground");
        return loaded;
    }();
    return *mesh;
}

void groundUnderTwentyCars(benchmark::State& state) {
    const SodMesh& mesh = ground();
    Traffic traffic(circuit());
    constexpr int steps = 64;  // prepared at a time
    std::vector<v4f> points(steps * Traffic::pointCount);
    int hints[Traffic::pointCount];
    std::ranges::fill(hints, -1);
    SodEdgeContact contact;
    f64 least = 1;  // seconds; the other rounds are slowed down by other programs
    for (auto _ : state) {
        for (int step = 0; step < steps; step++)
            traffic.next(std::span(points).subspan(step * Traffic::pointCount, Traffic::pointCount));
        if (hints[0] < 0)
            for (int i = 0; i < Traffic::pointCount; i++)
                hints[i] = mesh.FindTriangleContaining(points[i]);

        const auto start = std::chrono::steady_clock::now();
        for (size_t i = 0; i < points.size(); i++) {
            f32 height = 0;
            mesh.FindGround(points[i], height, hints[i % Traffic::pointCount], contact);
            benchmark::DoNotOptimize(height);
        }
        const std::chrono::duration<f64> time = std::chrono::steady_clock::now() - start;
        state.SetIterationTime(time.count());
        least = std::min(least, time.count());
    }
    using benchmark::Counter;
    state.counters["query"] = {f64(points.size()), Counter::kIsIterationInvariantRate | Counter::kInvert};
    state.counters["undisturbed"] = least / f64(points.size());
}
BENCHMARK(groundUnderTwentyCars)->Name("ground under twenty cars, 64 steps")->UseManualTime();

void groundAtRandomPlaces(benchmark::State& state) {
    std::mt19937 random(1);
    const SodMesh& mesh = ground();
    for (auto _ : state) {
        const u16 vertex = mesh.Triangles()[random() % mesh.Triangles().size()].vertex[0];
        benchmark::DoNotOptimize(mesh.FindTriangleContaining(mesh.Vertices()[vertex]));
    }
}
BENCHMARK(groundAtRandomPlaces)->Name("ground at a random place, by search");

}  // namespace
