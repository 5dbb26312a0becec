#include "effects/weather/rain_noise.h"

#include <algorithm>
#include <cmath>

#include "core/maths/random.h"
#include "effects/post/screen_area.h"
#include "platform/numbers.h"
#include "render/scene/scene_view.h"

namespace corvanta {

namespace {

constexpr int streakSpan = 512;     // texels over a whole picture
constexpr f32 streakSpeed = 600;    // texels a second
constexpr f32 streakEasing = 0.8f;  // of the alpha, in each picture
constexpr u8 faintestStreaks = 11;  // under shelter they end below this alpha

// Whole texels lie on whole pixels, so a filter would change nothing but the cost.
constexpr TextureSettings streakSampling{.magFilter = 0, .minFilter = 0};

}  // namespace

RainNoise::RainNoise()
    : SceneObject(RL_Weather, renders | updates),
      texture(LoadOwnedTexture("weather/rainnoise_128.mip", streakSampling)),
      scrollU(f32(RandomU32() & 255)),
      scrollV(f32(RandomU32() & 255)) {}

void RainNoise::Update(FrameContext* context) {
    if (level <= 0)
        return;
    scrollV -= streakSpeed * std::clamp(context->time - lastTime, 0.0f, 1.0f);
    scrollV -= std::floor(scrollV / streakSpan) * streakSpan;
    lastTime = context->time;
}

void RainNoise::Render(SceneView* view) {
    if (level <= 0 || !texture)
        return;
    u8& alpha = viewAlpha[size_t(view->index) % viewAlpha.size()];
    if (sheltered)
        alpha = alpha < faintestStreaks ? 0 : u8(f32(alpha) * streakEasing);
    else
        alpha = u8(platform::truncToUnsigned(f32(alpha) + (level * fullAlpha - f32(alpha)) * streakEasing));
    if (alpha == 0)
        return;

    using gs::fixed4;
    const ScreenArea area = ScreenArea::Of(view->viewport);
    const int u = int(scrollU), v = int(scrollV) % streakSpan;
    const int rows = view->viewport.height > streakSpan / 2 ? streakSpan : streakSpan / 2;
    Texture::Bind(texture.get());
    EmitGsRegisters({{gs::TEST_1, gs::depthAlways | gs::keepDepth},
                     {gs::ALPHA_1, gs::blendByAlpha},
                     {gs::PRIM, gs::sprite | gs::textured | gs::blended | gs::byUv},
                     {gs::RGBAQ, gs::rgbaq(0x808080 | u32(alpha) << 24)},
                     {gs::UV, gs::uv(fixed4(u), fixed4(v))},
                     {gs::XYZ2, area.FirstCorner()},
                     {gs::UV, gs::uv(fixed4(u + streakSpan), fixed4(v + rows))},
                     {gs::XYZ2, area.LastCorner()}});
}

}  // namespace corvanta
