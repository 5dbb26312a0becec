#pragma once

#include <array>

#include "render/scene/scene_object.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

// Faint streaks that fall over the whole of each view while it rains.
class RainNoise : public SceneObject {
public:
    RainNoise();

    void Update(FrameContext* context) override;
    void Render(SceneView* view) override;

    f32 level = 0;           // of the rain, 0 to 1
    bool sheltered = false;  // the view that is drawn next

private:
    static constexpr u8 fullAlpha = 20;  // of 128

    const OwnedTexture texture;
    f32 scrollU, scrollV;  // texels
    f32 lastTime = 0;
    std::array<u8, 4> viewAlpha{fullAlpha, fullAlpha, fullAlpha, fullAlpha};
};

}  // namespace corvanta
