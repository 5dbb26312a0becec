#include <benchmark/benchmark.h>

#include "bench/game/frame_times.h"
#include "cars/car_model.h"
#include "physics/car/car_ground.h"
#include "render/scene/render_layers.h"
#include "tests/support/filmed_race.h"
#include "view/scene_context.h"

namespace corvanta {

namespace {

using namespace sample_game;

// The first argument is the number of threads; without the second the layers of the effects aren't drawn.
void measureEffectFrames(benchmark::State& run) {
    platform::testing::drawThreads(int(run.range(0)));
    const auto drawEffects = [](bool on) {
        for (const RenderLayer layer :
             {RL_SphericalEnvMap, RL_SkidPreCars, RL_PostRender, RL_Effects, RL_Weather})
            RenderLayers::records[layer].renderEnabled = on;
    };
    drawEffects(run.range(1));
    SetVideo(Video::Pictures);
    Frames(2);
    timeFrames(run, [] {});
    drawEffects(true);
    SetVideo(Video::Blind);
}

void withAndWithoutEffects(benchmark::internal::Benchmark* runs) {
    runs->ArgNames({"threads", "effects"})->ArgsProduct({{1, 2, 8}, {0, 1}})->Unit(benchmark::kMillisecond);
}

// A race, seen from ninth place, starting a second before the lights go out.
void StartInHeavyRain(benchmark::State& run) {
    const FilmedRace race(FilmedRace::Kind::Wet);
    Frames(330);
    measureEffectFrames(run);
}
BENCHMARK(StartInHeavyRain)->Apply(withAndWithoutEffects)->Iterations(300);

// A car, seen from behind, as it runs into the gravel of the first bend.
void ChaseThroughDust(benchmark::State& run) {
    FilmedRace race(FilmedRace::Kind::Alone);
    race.Look(v4f{0, 1.9f, -7.5f}, {0, 0.6f, 2});
    Act("pad0 press cross");
    for (int frame = 0; frame < 1500 && surfaceKind(race.Car().dynamics->surface[2]) != OnGravel; frame++)
        Frames(1);
    measureEffectFrames(run);
}
BENCHMARK(ChaseThroughDust)->Apply(withAndWithoutEffects)->Iterations(50);

// The player's camera films with the depth of field of a television camera.
void GridWithDepthOfField(benchmark::State& run) {
    const FilmedRace race(FilmedRace::Kind::Dry);
    struct Lens : SceneObject {
        Lens() : SceneObject(RL_CarLogic, updates) {}
        void Update(FrameContext*) override { SceneContext::current->GetView(0).SetWeatherMode(1); }
    } lens;
    measureEffectFrames(run);
}
BENCHMARK(GridWithDepthOfField)->Apply(withAndWithoutEffects)->Iterations(200);

}  // namespace

}  // namespace corvanta
