#include <benchmark/benchmark.h>

#include <deque>

#include "bench/engine.h"
#include "models/model_drawing.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/packets/render_state.h"
#include "render/renderer.h"
#include "tests/support/scenes/people_scene.h"

namespace corvanta {
namespace {

// Near figures on a stream, each 100 pixels tall: posed, written and drawn on a cleared picture.
void People(benchmark::State& run) {
    constexpr const char* names[] = {"mechanic", "woman", "man"};
    constexpr f32 pictureHeight = 1.8f * 512 / 100;  // metres
    startEngine();
    platform::testing::drawThreads(int(run.range(1)));
    PortraitStudio studio(0, pictureHeight);
    std::deque<ShownFigure> figures;
    AnimStream stream(1);
    stream.SetLoop(true);
    stream.Load("Skins\\People\\Show.stream");
    for (int i = 0; i < run.range(0); i++)
        stream.AttachModel(names[i % 3], figures.emplace_back(names[i % 3]).near);

    for (auto _ : run) {
        Display::BeginFrame(true);
        RenderState::SetViewport(&studio.view.viewport);
        Renderer::SetBlendMode(128, Blend::ByAlpha);
        stream.Update();
        for (int i = 0; i < std::ssize(figures); i++) {
            figures[i].near.SetRootMatrix(studio.PlaceAt(f32(i % 10) - 4.5f, 2.5f * f32(i / 10) - 3.5f));
            SceneModel::UpdateAndDraw(figures[i].near);
        }
        Renderer::KickDma();
        Display::Present();
        Renderer::Flush();
    }
}
BENCHMARK(People)
    ->ArgNames({"figures", "threads"})
    ->ArgsProduct({{0, 30}, {1, 2, 8}})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

// The four figures, their stream, a head and a wheel gun.
void LoadPeople(benchmark::State& run) {
    startEngine();
    for (auto _ : run)
        benchmark::DoNotOptimize(PeopleScene().figures[0].near.skeleton);
}
BENCHMARK(LoadPeople)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace corvanta
