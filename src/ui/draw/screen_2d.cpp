#include "ui/draw/screen_2d.h"

#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "render/textures/texture.h"

namespace corvanta {
namespace {

void setTestAndBlending(u64 test, u64 blending) {
    GsChunkWriter writer;
    writer.Set(gs::TEST_1, test);
    writer.Set(gs::ALPHA_1, blending);
}

}  // namespace

void Setup2D() {
    g_screenOffsetX = (4096 - Display::width) / 2;
    g_screenOffsetY = (4096 - Display::height) / 2;
}

void Begin2D() { setTestAndBlending(gs::depthAlways, gs::alpha(0, 1, 0, 1)); }
void End2D() { setTestAndBlending(gs::depthGreater, 0); }

u32 faded(u32 colour, f32 share) {
    return withAlpha(colour, u8(platform::truncToInt(f32(colour >> 24) * std::clamp(share, 0.0f, 1.0f))));
}

u64 screenVertex(i32 x, i32 y) {
    return gs::xyz2(gs::fixed4(x) + gs::fixed4(g_screenOffsetX), gs::fixed4(y) + gs::fixed4(g_screenOffsetY),
                    0);
}
u64 overlayVertex(i32 x, i32 y) {
    return gs::xyz2(gs::fixed4(x) + gs::fixed4(overlayOrigin), gs::fixed4(y) + gs::fixed4(overlayOrigin), 0);
}

void drawPanel(Rect place, u32 colour) {
    GsChunkWriter writer;
    writer.Set(gs::PRIM, flatSprites);
    writer.Set(gs::RGBAQ, gs::rgbaq(colour));
    writer.Set(gs::XYZ2, screenVertex(place.left, place.top));
    writer.Set(gs::XYZ2, screenVertex(place.right, place.bottom));
}

void drawSprite(Texture* texture, Rect place, Rect texels, u32 colour) {
    Texture::Bind(texture);
    GsChunkWriter writer;
    writer.Set(gs::PRIM, texturedSprites);
    writer.Set(gs::RGBAQ, gs::rgbaq(colour));
    writer.Set(gs::UV, gs::uv(gs::fixed4(texels.left), gs::fixed4(texels.top)));
    writer.Set(gs::XYZ2, screenVertex(place.left, place.top));
    writer.Set(gs::UV, gs::uv(gs::fixed4(texels.right), gs::fixed4(texels.bottom)));
    writer.Set(gs::XYZ2, screenVertex(place.right, place.bottom));
}

}  // namespace corvanta
