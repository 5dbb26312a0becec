#include <benchmark/benchmark.h>

#include <cstring>

#include "render/render_target.h"
#include "render/scene/camera.h"
#include "render/scene/viewport.h"
#include "render/vu/catalogue.h"
#include "tests/support/packets.h"

// What a frame's vertices cost in the programs of the vector unit.
namespace corvanta {
namespace {

constexpr u32 frameVertices = 50000;

struct Place {
    const char* name;
    f32 x, y, z;  // of the middle of a strip
};
constexpr Place inside{"inside", 0, 0, 20}, crossing{"crossing", 0, -1, 1};

// The tag of packets for drawing whose register list names no register, so that no vertex is drawn.
constexpr Quadword silentTag = platform::testing::halves(0x3026400000008000, 0xFFF);

// The part of the other benchmarks' time that isn't spent in the programs.
void SilentPackets(benchmark::State& state) {
    constexpr u32 count = 72;
    std::vector<Quadword> packet(1 + 3 * count);
    packet[0] = silentTag;
    packet[0].word[0] |= count;
    for (auto _ : state)
        for (u32 done = 0; done < frameVertices; done += count)
            platform::testing::vu1().kick(packet.data(), u32(packet.size()));
}
BENCHMARK(SilentPackets)->Unit(benchmark::kMillisecond);

void VertexLoop(benchmark::State& state, int mode, bool clips, Place place) {
    Camera camera;
    camera.fov = 0.785398163f;
    RenderTarget target;
    target.width = target.height = 512;
    Viewport viewport("bench");
    viewport.x = viewport.y = 0;
    viewport.width = viewport.height = 512;
    viewport.target = &target;
    viewport.SetCamera(&camera);
    viewport.Update(false);

    vu::Vu1& unit = platform::testing::vu1();
    const auto put = [&](u32 address, const auto& value) {
        std::memcpy(unit.memory + address, &value, sizeof(value));
    };
    put(vu::objectMatrix, Matrix{});
    put(vu::screenMatrix, viewport.viewProjScreen);
    put(vu::screenOffset, viewport.screenOffset);
    put(vu::screenScale, viewport.screenScale);
    put(vu::screenScaleInverse, viewport.screenScaleInv);
    put(vu::lightDirections, Matrix{});
    put(vu::lightColours, Matrix{});
    put(vu::tint, v4f{1, 1, 1, 1});

    const u32 vertexSize = mode == 0 || mode == 4 ? 3 : 4, count = 216 / vertexSize;
    unit.top = 96;
    unit.in(0) = silentTag;
    unit.in(0).word[0] |= count;
    for (u32 i = 0; i < count; i++) {
        Quadword* const vertex = &unit.in(4 + i * vertexSize);
        vertex[0] = {.real = {place.x + f32(i % 2), place.y, place.z + f32(i) / 4 - f32(count) / 8, 0}};
        vertex[1] = {{128, 128, 128, 128}};
        vertex[2] = {.real = {0.5f, 0.5f, 1, 1}};
        if (vertexSize == 4)
            vertex[3] = {.real = {0, 1, 0, 0}};
    }
    vu::nativeProgram(vu::Program::Default).call(unit, vu::defaultEntries[4 * mode + 2 * clips]);
    for (auto _ : state)
        for (u32 done = 0; done < frameVertices; done += count)
            vu::nativeProgram(vu::Program::Default).resume(unit);
}
BENCHMARK_CAPTURE(VertexLoop, plain, 0, false, inside)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(VertexLoop, lit_and_tinted, 5, false, inside)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(VertexLoop, plain_with_clipping, 0, true, inside)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(VertexLoop, a_quarter_behind_the_eye, 5, true, crossing)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace corvanta
