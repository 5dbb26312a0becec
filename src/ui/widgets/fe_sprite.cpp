#include "ui/widgets/fe_sprite.h"

#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/textures/texture.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {
namespace {

void drawMaskSprite(const FESprite& sprite, bool isTextured) {
    using platform::truncToInt;
    constexpr u32 nearest = 0xFFFFFFFC;
    constexpr FERenderState whereNotClear{.alphaFunc = FEAlphaTest::NotEqual, .alphaRef = 0};
    const auto corner = [](f32 x, f32 y) {
        return gs::xyz2(gs::firstPlace(Display::width) + gs::fixed4(truncToInt(x)),
                        gs::firstPlace(-Display::height) - gs::fixed4(truncToInt(y)), nearest);
    };
    const TextureDesc size = sprite.texture ? sprite.texture->desc : TextureDesc{};
    const auto texel = [&](f32 u, f32 v) {
        return gs::uv(gs::fixed4(truncToInt(u * size.width)), gs::fixed4(truncToInt((1 - v) * size.height)));
    };
    const FERect &place = sprite.rect, &window = sprite.sts;
    const u64 frame = Display::DrawTarget().Frame();
    EmitGsRegisters({{gs::FRAME_1, frame | gs::keepColour},
                     {gs::TEST_1, whereNotClear.testRegister()},
                     {gs::ALPHA_1, gs::blendByAlpha},
                     {gs::RGBAQ, neutralColour.packed()},
                     {gs::PRIM, gs::sprite | gs::byUv | (isTextured ? gs::textured : 0)},
                     {gs::UV, texel(window.x, window.y + window.height)},
                     {gs::XYZ2, corner(place.left(), place.top())},
                     {gs::UV, texel(window.x + window.width, window.y)},
                     {gs::XYZ2, corner(place.right(), place.bottom())},
                     {gs::TEST_1, gs::depthGreater},
                     {gs::FRAME_1, frame}});
    FEView::get()->resendState();
}

}  // namespace

void FESprite::draw() const {
    Texture::Bind(texture);
    const bool isTextured = texture || textured;
    if (mask)
        return drawMaskSprite(*this, isTextured);
    const FEQuad quad{{rect.left(), rect.right(), rect.bottom(), rect.top()},
                      {sts.x, sts.x + sts.width, sts.y, sts.y + sts.height}};
    FEView::get()->drawQuads({&quad, 1}, colours, isTextured);
}

}  // namespace corvanta
