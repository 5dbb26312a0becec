#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "platform/testing.h"
#include "tests/support/raster_scene.h"

// A frame of 50,000 vertices that covers 512 x 512 pixels four times, in bent sheets, one behind the other.
// Half of them carry a texture with linear filter.
namespace {

using namespace platform;

constexpr i32 size = 512, cells = 79;

std::vector<gs::Vertex> sheet(u32 layer) {
    std::vector<gs::Vertex> vertices;  // triangle strips, one for each row of cells
    for (i32 row = 0; row < cells; row++) {
        for (i32 i = 0; i < 2 * (cells + 1); i++) {
            const f32 x = f32(i / 2) / cells, y = f32(row + i % 2) / cells;
            const f32 bend = 0.01f * std::sin(20 * x) * std::sin(9 * y) * std::sin(3.14159f * x);
            gs::Vertex v = testing::Scene::vertex(
                i32(x * size * 16), i32((y + bend * (y > 0 && y < 1)) * size * 16),
                0x80000000 | u32(x * 255) << 8 | u32(y * 255), 1000 * layer + u32(x * 900));
            v.q = 0.5f + 0.5f * y;
            v.s = 4 * x * v.q;
            v.t = 4 * y * v.q;
            vertices.push_back(v);
        }
    }
    return vertices;
}

void drawSheet(const gs::DrawState& state, const std::vector<gs::Vertex>& vertices) {
    constexpr i32 strip = 2 * (cells + 1);
    for (size_t row = 0; row < vertices.size(); row += strip)
        for (i32 i = 0; i + 2 < strip; i++)
            raster::draw(state, raster::Primitive::Triangle, &vertices[row + i]);
}

void Fill(benchmark::State& run) {
    testing::drawThreads(i32(run.range(0)));
    testing::Scene scene;
    const u32 levels = u32(run.range(1));
    static u32 texels[256 * 256 * 4 / 3];
    for (u32 i = 0; i < std::size(texels); i++)
        texels[i] = 0x80000000 | i * 0x9E3779B1 >> 8;
    scene.setTexture(8, texels, levels);
    scene.state.context.tex1 |= levels > 1 ? 0x160 : 0x60;  // linear, also between levels
    scene.setTest(0x50000);
    static const std::vector<gs::Vertex> sheets[4] = {sheet(0), sheet(1), sheet(2), sheet(3)};
    for (auto _ : run) {
        scene.setPrim(0);
        scene.setTest(0x30000);
        scene.rectangle(0, 0, size, size, 0);
        scene.setTest(0x50000);
        for (u32 i = 0; i < 4; i++) {
            scene.setPrim(i % 2 ? 0x1C : 0x0C);
            drawSheet(scene.state, sheets[i]);
        }
        raster::finish();
    }
    run.counters["vertices"] = f64(4 * sheets[0].size());
}
BENCHMARK(Fill)
    ->ArgNames({"threads", "levels"})
    ->ArgsProduct({{1, 8}, {1, 7}})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

// Colour and depth of the whole picture.
void Clear(benchmark::State& run) {
    testing::drawThreads(i32(run.range(0)));
    const testing::Scene scene;
    for (auto _ : run) {
        scene.rectangle(0, 0, size, size, 0x80402010);
        raster::finish();
    }
}
BENCHMARK(Clear)->Arg(1)->Arg(8)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace
