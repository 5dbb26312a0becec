#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "bench/engine.h"
#include "effects/particles/particle_system_desc.h"
#include "platform/gs_values.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/packets/particle_packet.h"
#include "render/packets/render_state.h"
#include "render/shaders/crowd_shader.h"
#include "render/shaders/specular_shader.h"
#include "tests/support/scenes/stand_scene.h"

namespace corvanta {
namespace {

// Frames of one view with nothing but what the benchmark writes. The first argument is the number of drawing
// threads.
template <class Write>
void drawFrames(benchmark::State& run, const Write& write) {
    platform::testing::drawThreads(int(run.range(0)));
    SceneView view("bench");
    const auto frame = [&] {
        Display::BeginFrame(false);
        Shader::Use(GetDefaultShader());
        RenderState::SetViewport(&view.viewport);
        SetBlendModeVu(sourceAlpha, Blend::ByFixed);  // draws over its own depths
        write(view);
        Renderer::Flush();
        Display::frameBegun = 0;
    };
    Display::DrawTarget().context.Emit();
    Display::DrawTarget().Clear(0);
    frame();
    for (auto _ : run)
        frame();
}

void onEachNumberOfThreads(benchmark::internal::Benchmark* family) {
    family->ArgName("threads")->Arg(1)->Arg(2)->Arg(8)->Unit(benchmark::kMillisecond)->UseRealTime();
}

// Copies a rim into a texture and draws a wheel of 32 pixels and 96 triangles with it, 80 times. Ten teams
// have a rim each. A worn wheel also gets three blends, in amounts that differ from car to car and change
// once a second.
void composeWheels(benchmark::State& run, int rims, bool worn) {
    startEngine();
    std::vector<OwnedTexture> sources;
    for (int i = 0; i < rims; i++)
        sources.push_back(
            paintTexture(64, 64, [=](int x, int y) { return vu::scramble(u32(i), u32(x + 64 * y)); }));
    const OwnedTexture target = emptyTexture(128, 128);
    const PacketBuffer wheel =
        gridPacket(16, 3,
                   [](int around, int out) {
                       const f32 angle = f32(around) * 0.3927f, x = f32(out) / 3 * std::cos(angle),
                                 y = f32(out) / 3 * std::sin(angle);
                       return MeshCorner{{0.36f * x, 0.36f * y, 0}, 0.5f + x / 2, 0.5f + y / 2};
                   },
                   {.textured = true, .blended = false});

    int frame = 0;
    drawFrames(run, [&](SceneView&) {
        SpadStream stream(0, 0x1000);
        for (int i = 0; i < 80; i++) {
            TextureManager::CopyTexture(target.get(), stream, sources[size_t(i * rims / 80)].get());
            for (int layer = 0; worn && layer < 3; layer++)
                TextureManager::CopyTextureToStreamWithMode(stream, target.get(),
                                                            sources[size_t(layer)].get(),
                                                            u8((frame + i / 4 * 7) / 50 + i / 4 + layer));
            Texture::BindToStream(target.get(), stream);
            const Matrix place{.r3 = {f32(i % 10) - 4.5f, f32(i / 10) - 3.5f, 12, 1}};
            SendTransformToStream(GetDefaultShader(), stream, 0, place, 0, false);
            EmitPacketToStream(GetDefaultShader(), stream, wheel.get());
        }
        frame++;
    });
}
void ComposedWheels(benchmark::State& run) { composeWheels(run, 10, false); }
void ComposedWornWheels(benchmark::State& run) { composeWheels(run, 10, true); }
BENCHMARK(ComposedWheels)->Apply(onEachNumberOfThreads);
BENCHMARK(ComposedWornWheels)->Apply(onEachNumberOfThreads);

void HighlightScreenPasses(benchmark::State& run) {
    startEngine();
    drawFrames(run, [](SceneView&) {
        GetSpecularShader().BeginHighlights();
        GetSpecularShader().EndHighlights();
    });
}
BENCHMARK(HighlightScreenPasses)->Apply(onEachNumberOfThreads);

// 4,000 spectators of 5 x 9 pixels in the picture's lower half, and 500 billboards of 32 pixels all over it.
void CrowdAndBillboards(benchmark::State& run) {
    constexpr int billboards = 500;
    startEngine();
    const OwnedTexture people = StandScene::PaintCrowd(), puff = StandScene::PaintPuff();
    const PacketBuffer packet = MakePacketBuffer(ParticlePacket::QuadwordsFor(billboards));
    drawFrames(run, [&](SceneView& view) {
        CrowdShader& crowd = GetCrowdShader();
        Shader::Use(crowd);
        crowd.texture = people.get();
        crowd.BeginDraw();
        EmitGsRegisters({{gs::TEST_1, gs::depthGreaterOrEqual | gs::test(1, 6, 0, 0, 0, 0, 0, 0)}});
        for (u32 block = 0; block < 4; block++)
            crowd.EmitBlock(
                CrowdBlock::Make(
                    {25, 40, {f32(block) * 15 - 30, -22, 60}, {0.6f, 0, 0}, {0, 0.53f, 0.1f}, 0.8f}, block),
                0);

        ParticlePacket particles;
        particles.SetTextureSize(64);
        particles.Begin(packet.get(), ParticlePacket::QuadwordsFor(billboards));
        const f32 halfSide = 16 * 30 / (1024 * view.viewport.zoom);
        for (int i = 0; i < billboards; i++)
            particles.AddParticle({f32(i % 25) * 1.1f - 13, f32(i / 25) - 9.5f, 30}, {128, 128, 128, 64},
                                  halfSide, f32(i));
        particles.End();
        ParticleSystemDesc look;
        look.texture = puff.get();
        Shader::Use(GetBillboardShader());
        look.Apply();
        EmitPacket(GetBillboardShader(), packet.get());
    });
}
BENCHMARK(CrowdAndBillboards)->Apply(onEachNumberOfThreads);

}  // namespace
}  // namespace corvanta
