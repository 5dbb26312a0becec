#include <benchmark/benchmark.h>

#include "bench/engine.h"
#include "cars/meshes/car_cull.h"
#include "cars/meshes/car_graphics_manager.h"
#include "game/init_task.h"
#include "platform/testing.h"
#include "tests/support/car_field.h"

namespace corvanta {
namespace {

// The whole grid, seen by the chase camera of its last car.
struct GridFromBehind {
    GridFromBehind() {
        field.AddGrid();
        field.Look({2.5f, 2.1f, -157.5f}, {2.5f, 0.8f, -150});
        field.Frame();
    }

    const bool started = (startEngine(), RunInitTask(), true);
    CarField field{true};
};

// 20 cars of 8 pieces each.
void CarCull(benchmark::State& run) {
    GridFromBehind grid;
    std::vector<CarDrawSet> sets(grid.field.cars.size());
    std::vector<CarDrawSet*> list;
    for (const StandingCar& car : grid.field.cars) {
        CarDrawSet& set = *list.emplace_back(&sets[list.size()]);
        for (CarPartSlot& part : car.model->parts)
            set.instances.push_back(&part.instance);
        for (CarWheelSlot& wheel : car.model->wheels)
            set.instances.push_back(&wheel.instance);
    }
    const std::span<const CarBatch> made = CarGraphicsManager::Get().Batches();
    std::vector<CarBatch> batches(made.begin(), made.end());
    const SceneView& view = grid.field.View();
    for (auto _ : run) {
        for (CarBatch& batch : batches)
            batch.Clear();
        CullMeshInstances({list, CarModelRole::Race, view.viewport.planes, view.camera.transform.r3,
                           view.viewport.prevZoomInv, batches});
    }
}
BENCHMARK(CarCull)->Unit(benchmark::kMicrosecond);

// Poses, shadows and drawing. With dirt, every tread that is near enough has a composition of its own.
void CarGridFrame(benchmark::State& run) {
    GridFromBehind grid;
    platform::testing::drawThreads(int(run.range(0)));
    f32 dirt = 0;
    for (StandingCar& car : grid.field.cars)
        for (f32& wheel : car.dynamics.tyreDirt)
            wheel = run.range(1) ? dirt += 0.01f : 0;
    for (auto _ : run)
        grid.field.Frame();
}
BENCHMARK(CarGridFrame)
    ->ArgNames({"threads", "dirt"})
    ->ArgsProduct({{1, 2, 8}, {0, 1}})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

}  // namespace
}  // namespace corvanta
