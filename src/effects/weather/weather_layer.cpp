#include "effects/weather/weather_layer.h"

#include <algorithm>

#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"
#include "render/scene/scene_view.h"

namespace corvanta {

namespace {

constexpr int frameCopySide = 32;  // texels
constexpr f32 drawnFromLevel = 0.5f;
constexpr TextureSettings frameCopySampling;

// The views share the drops.
RainEmitter::Settings smallDropsOf(u32 views) {
    return {160 / views, 2, {150, 600}, {16, 64}, {2, 3}, true, 1};
}
RainEmitter::Settings largeDropsOf(u32 views) {
    return {50 / views, 1, {300, 600}, {6, 10}, {8, 20}, false, 1};
}
RainEmitter::Settings sprayDropsOf(u32 views) {
    return {260 / views, 50 / views, {10, 60}, {16, 64}, {2, 4}, true, 0.3f};
}

}  // namespace

WeatherLayer::WeatherLayer(int viewCount, int view)
    : SceneObject(RL_Weather, renders),
      smallDrops(smallDropsOf(u32(viewCount))),
      largeDrops(largeDropsOf(u32(viewCount))),
      sprayDrops(sprayDropsOf(u32(viewCount))),
      viewIndex(view),
      frameTexture(Renderer::textureManager->Create(frameCopySide, frameCopySide, 24, &frameCopySampling,
                                                    true, false)) {
    sprayDrops.enabled = true;
}

void WeatherLayer::SetRain(bool enabled, f32 level) {
    for (RainEmitter* emitter : {&smallDrops, &largeDrops}) {
        emitter->enabled = enabled;
        emitter->target = platform::truncToUnsigned(f32(emitter->Capacity()) * level);
    }
}

void WeatherLayer::AddSpray(u32 drops) {
    sprayDrops.target = std::min(sprayDrops.target + drops, sprayDrops.Capacity());
}

void WeatherLayer::MoveDrops(const SceneView& view) {
    constexpr f32 thickestSprayScale = 4;
    const v4f eye = view.camera.transform.r3;
    const RainEmitter::Lens lens{f32(view.viewport.width), f32(view.viewport.height),
                                 length(eye - previousEye.value_or(eye))};
    previousEye = eye;
    smallDrops.Update(lens, 1);
    largeDrops.Update(lens, 1);
    sprayDrops.Update(lens, sprayDrops.target == sprayDrops.Capacity() ? thickestSprayScale : 1);
    if (sprayDrops.target > 0)
        sprayDrops.target--;
}

void WeatherLayer::Render(SceneView* view) {
    if (view->index != viewIndex)
        return;
    MoveDrops(*view);
    const auto shown = [](const RainEmitter& emitter, f32 level) {
        return level >= drawnFromLevel ? emitter.Drawn() : std::span<const LensDrop>();
    };
    const std::span<const LensDrop> sets[] = {shown(smallDrops, dropLevel), shown(largeDrops, dropLevel),
                                              shown(sprayDrops, sprayLevel)};
    if (!frameTexture || std::ranges::all_of(sets, &std::span<const LensDrop>::empty))
        return;

    RaindropShader& shader = GetRaindropShader();
    Shader::Use(shader);
    EmitGsRegisters({{gs::TEST_1, gs::depthAlways | gs::keepDepth}, {gs::ALPHA_1, gs::blendByAlpha}});
    TextureManager::CopyFrameToTexture(frameTexture.get());
    Texture::Bind(frameTexture.get());
    for (const std::span<const LensDrop> drops : sets)
        shader.EmitDrops(view->viewport.screenOffset.x, view->viewport.screenOffset.y, drops);
    Shader::Use(GetDefaultShader());
}

}  // namespace corvanta
