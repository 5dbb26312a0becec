#include "effects/post/blur_chain.h"

#include "render/textures/texture_cache.h"
#include "render/textures/texture_pool.h"

namespace corvanta {

namespace {

constexpr int blurredSide = 512;  // pixels
constexpr u32 neutralTint = 0x80808080;

// The texels that hold an area of the picture after `halvings` steps, with two more all round for the filter.
ScreenArea halvedArea(const ScreenArea& area, int halvings) {
    constexpr int margin = 2;
    const int side = blurredSide >> halvings;
    return ScreenArea{(area.left >> halvings) - margin, (area.top >> halvings) - margin,
                      (area.right >> halvings) + margin, (area.bottom >> halvings) + margin}
        .Within({0, 0, side, side});
}

// Each texel becomes the mean of four of the second context's texture.
void halveInto(const Texture& to, const ScreenArea& part) {
    using gs::fixed4;
    const auto between = [](int x, int y) { return gs::uv(fixed4(2 * x + 1), fixed4(2 * y + 1)); };
    EmitGsRegisters({{gs::TEXFLUSH, 0},
                     {gs::FRAME_2, to.Frame()},
                     {gs::ZBUF_2, gs::zbufMasked},
                     {gs::XYOFFSET_2, 0},
                     {gs::SCISSOR_2, gs::scissor(0, to.desc.width - 1, 0, to.desc.height - 1)},
                     {gs::TEST_2, gs::depthAlways},
                     {gs::PRIM, gs::sprite | gs::textured | gs::byUv | gs::secondContext},
                     {gs::RGBAQ, gs::rgbaq(neutralTint)},
                     {gs::UV, between(part.left, part.top)},
                     {gs::XYZ2, gs::xyz2(fixed4(part.left), fixed4(part.top), 0)},
                     {gs::UV, between(part.right, part.bottom)},
                     {gs::XYZ2, gs::xyz2(fixed4(part.right), fixed4(part.bottom), 0)}});
}

}  // namespace

BlurChain::BlurChain() {
    u16 side = blurredSide;
    for (OwnedTexture& texture : textures) {
        side /= 2;
        const TextureDesc desc{.bpp = 32, .empty = 1, .pageAligned = 1, .height = side, .width = side};
        texture.reset(Renderer::textureManager->Pool().CreateTexture(desc, {}, {.wrap = 0}));
    }
}

void BlurChain::Blur(const ScreenArea& area, int halvings, u32 shift) {
    const auto used = [&](int step) { return step < halvings ? textures[size_t(step)].get() : nullptr; };
    Renderer::textureManager->Cache().MakeResidentList({used(0), used(1), used(2)});
    for (int step = 0; step < halvings; step++)
        if (!used(step) || !used(step)->IsDrawable())
            return;

    TextureManager::BindFrameBuffer(1, 1);
    const ScreenArea last = halvedArea(area, halvings);
    for (int step = 0; step < halvings; step++) {
        const int larger = halvings - 1 - step;
        if (step > 0)
            TextureManager::EmitRegisters(used(step - 1), 1);
        halveInto(*used(step),
                  {last.left << larger, last.top << larger, last.right << larger, last.bottom << larger});
    }

    constexpr u64 mixByStoredAlpha = gs::alpha(0, 1, 1, 1);
    const auto texel = [&](int pixel) { return ((gs::fixed4(pixel) + 8) >> halvings) + shift; };
    Texture::Bind(used(halvings - 1));
    EmitGsRegisters({{gs::TEXFLUSH, 0},
                     {gs::ALPHA_1, mixByStoredAlpha},
                     {gs::TEST_1, gs::depthAlways | gs::keepDepthAndAlpha},
                     {gs::PRIM, gs::sprite | gs::textured | gs::blended | gs::byUv},
                     {gs::RGBAQ, gs::rgbaq(neutralTint)},
                     {gs::UV, gs::uv(texel(area.left), texel(area.top))},
                     {gs::XYZ2, area.FirstCorner()},
                     {gs::UV, gs::uv(texel(area.right), texel(area.bottom))},
                     {gs::XYZ2, area.LastCorner()}});
}

}  // namespace corvanta
