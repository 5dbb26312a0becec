#pragma once

#include <array>

#include "effects/post/screen_area.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

// Blurs the picture by halving it again and again, and stretching the result over it.
class BlurChain {
public:
    BlurChain();

    // Each pixel of the area moves towards the blurred picture by its own alpha, where 128 is all the way.
    void BlurFull(const ScreenArea& area) { Blur(area, steps, 0); }
    void BlurHalf(const ScreenArea& area) { Blur(area, 1, shimmer); }

private:
    static constexpr int steps = 3;
    static constexpr u32 shimmer = 12;  // sixteenths of a texel that warm air shifts the picture by

    void Blur(const ScreenArea& area, int halvings, u32 shift);

    std::array<OwnedTexture, steps> textures;  // half, a quarter and an eighth of the picture's side
};

}  // namespace corvanta
