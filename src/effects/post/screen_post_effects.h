#pragma once

#include <array>

#include "effects/post/blur_chain.h"
#include "render/scene/post_effect_settings.h"

namespace corvanta {

class Camera;

// Passes over the finished picture of a view: fog, depth of field and trembling air. The last two write how
// blurred each pixel is into its alpha.
class ScreenPostEffects {
public:
    using DepthPalette = std::array<u8, 256>;

    ScreenPostEffects();

    void Render(const Viewport& viewport, PostEffectSettings& settings);  // the current viewport

    // How blurred things are, by the highest byte of their depth; 96 at most, of 128.
    static DepthPalette BuildDepthPalette(const Camera& camera, const DepthOfField& lens);

private:
    void DrawDepthOfField(const Viewport& viewport, const DepthOfField& lens);
    void DrawHeatHaze(const Viewport& viewport, const DistanceNoise& noise);
    void DrawDistantNoise(const ScreenArea& area, u32 depth) const;

    const OwnedTexture hazeNoise, distanceNoise;  // without one, its pass is left out
    BlurChain blurChain;
    f32 noisePhase = 0;  // 0 to 1
};

}  // namespace corvanta
