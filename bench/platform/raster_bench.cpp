#include <benchmark/benchmark.h>

#include <bit>
#include <vector>

#include "platform/gfx/raster/painter.h"
#include "platform/testing.h"
#include "tests/support/raster_scene.h"

namespace {

using namespace platform;

// Puffs of spray over each other, as behind a car in the rain: one colour, a small texture, blended and
// compared with the depth. Items are pixels.
void drawSpray(benchmark::State& run) {
    platform::testing::drawThreads(1);
    raster::laneLimit = raster::Lanes(std::countr_zero(u32(run.range(0))) - 1);

    constexpr u32 texelsAcross = 64, textured = 0x10, blended = 0x40;
    constexpr i32 puffs = 64, side = 200;
    std::vector<u32> texels;
    for (u32 i = 0; i < texelsAcross * texelsAcross; i++)
        texels.push_back((i % texelsAcross + i / texelsAcross) << 24 | 0x808080);
    platform::testing::Scene scene;
    scene.setTexture(6, texels.data());
    scene.state.context.tex1 |= 0x60;  // linear
    scene.state.context.test = gs::depthGreaterOrEqual;
    scene.setAlpha(0x44);  // (Cs - Cd) x As + Cd
    scene.setPrim(textured | blended);

    for (auto _ : run) {
        for (i32 puff = 0; puff < puffs; puff++) {
            gs::Vertex corners[4];
            for (i32 i = 0; i < 4; i++) {
                const i32 x = puff * 4 + i % 2 * side, y = puff * 3 + i / 2 * side;
                corners[i] = platform::testing::Scene::vertex(x * 16 + y, y * 16, 0x40C0C0C0);
                corners[i].s = f32(i % 2);
                corners[i].t = f32(i / 2);
            }
            raster::drawStrip(scene.state, corners, 3);
        }
        raster::finish();
    }
    run.SetItemsProcessed(run.iterations() * puffs * side * side);
    raster::laneLimit = raster::mostLanes();
}
BENCHMARK(drawSpray)
    ->ArgName("lanes")
    ->RangeMultiplier(2)
    ->Range(4, 2 << int(raster::mostLanes()))
    ->Unit(benchmark::kMicrosecond);

}  // namespace
