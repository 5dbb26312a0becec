#include "ui/captions/caption_atlas.h"

#include "core/maths/trigonometry.h"
#include "platform/numbers.h"
#include "render/packets/gs_write_block.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

using platform::truncToInt;

struct TVCaptionResources {
    static constexpr TextureSettings sharp{.magFilter = 0, .minFilter = 0};

    OwnedTexture mainIcons = loadPicture("TVOverlays/mainIcons.mip", sharp);
    OwnedTexture revCounter = loadPicture("TVOverlays/rpmMeter.mip", sharp);
    SharedFont font = FontForDisplay("Fonts/tv2004_frb");
};
constinit std::unique_ptr<TVCaptionResources> captionResources;

u32 captionColour(u8 grey, f32 alpha) { return faded(rgba(grey, grey, grey, 128), alpha); }
u64 texelMiddle(i32 u, i32 v) { return gs::uv(gs::fixed4(u) + 8, gs::fixed4(v) + 8); }

void drawSquashed(int icon, i32 x, i32 y, i32 width, f32 squash, f32 alpha) {
    const Rect texels = CaptionIconTexels(icon);
    i32 height = texels.bottom - texels.top;
    ScaleSpanAboutCentre(y, height, squash);
    DrawCaptionIcon(icon, {x, y, x + width, y + height}, alpha);
}

void printCaption(i32 x, i32 y, Align align, StringRef text, u32 colour, f32 size, f32 squash, i32 room) {
    const Font* const font = captionResources->font;
    const i32 middle = truncToInt(f32(y) + f32(font->tallest) * 0.5f);
    TextPrinter printer{font, x, middle, colour, align, VerticalAlign::Centre, size, size * squash};
    printer.condense(text, f32(room));
    printer.draw(text);
}

}  // namespace

f32 CaptionClock() { return SceneContext::current ? SceneContext::current->Time() : 0; }

f32 CaptionProgress(f32 start, f32 duration) {
    const f32 elapsed = CaptionClock() - start;
    return elapsed < 0 ? 1 : std::min(elapsed / duration, 1.0f);
}

void CreateCaptionResources() { captionResources = std::make_unique<TVCaptionResources>(); }
void DeleteCaptionResources() { captionResources.reset(); }

void ScaleSpanAboutCentre(i32& position, i32& size, f32 scale) {
    position += truncToInt(f32(size) * (1 - scale) * 0.5f);
    size = truncToInt(f32(size) * scale);
}

void DrawCaptionIcon(int icon, Rect place, f32 alpha) {
    const Rect texels = CaptionIconTexels(icon);
    Texture::Bind(
        (icon < CaptionIcon::dial ? captionResources->mainIcons : captionResources->revCounter).get());
    GsChunkWriter writer;
    writer.Set(gs::ALPHA_1, gs::alpha(0, 1, 0, 1));
    writer.Set(gs::TEST_1, gs::depthAlways);
    writer.Set(gs::PRIM, texturedSprites);
    writer.Set(gs::RGBAQ, gs::rgbaq(captionColour(127, alpha), 0));
    writer.Set(gs::UV, texelMiddle(texels.left, texels.top));
    writer.Set(gs::XYZ2, overlayVertex(place.left, place.top));
    writer.Set(gs::UV, texelMiddle(texels.right - 1, texels.bottom - 1));
    writer.Set(gs::XYZ2, overlayVertex(place.right, place.bottom));
}

void DrawCaptionIconSquashed(int icon, i32 x, i32 y, f32 squash, f32 alpha) {
    const Rect texels = CaptionIconTexels(icon);
    drawSquashed(icon, x, y, texels.right - texels.left, squash, alpha);
}

void DrawCaptionIconRotated(int icon, i32 x, i32 y, i32 pivotU, i32 pivotV, f32 angle, f32 alpha) {
    const Rect texels = CaptionIconTexels(icon);
    const f32 pivotX = f32(x + overlayOrigin), pivotY = f32(y + overlayOrigin);
    const f32 sine = sinf(angle), cosine = cosf(angle);

    Texture::Bind(captionResources->revCounter.get());
    GsDirectPacket packet;
    GS_WriteBlock& block = packet.Begin();
    block.Begin();
    block.ALPHA(0, 1, 0, 1, 0);
    block.Set(gs::TEST_1, gs::test(1, 0, 0, 3, 0, 0, 1, 1));  // always drawn; the stored alpha stays
    block.Set(gs::PRIM, texturedStrip & ~gs::Prim::blended.put(1));
    block.Set(gs::RGBAQ, gs::rgbaq(captionColour(127, alpha)));
    for (const i32 v : {texels.top, texels.bottom - 1})
        for (const i32 u : {texels.left, texels.right - 1}) {
            const f32 along = f32(pivotV - v), across = f32(pivotU - u);
            block.Set(gs::UV, texelMiddle(u, v));
            block.XYZ(u32(platform::toFixed4(pivotX + cosine * along - sine * across)),
                      u32(platform::toFixed4(pivotY + sine * along + cosine * across)), 0);
        }
    block.End();
    packet.End();
}

void DrawCaptionIconRow0(int flag, i32 x, i32 y, f32 squash, f32 alpha) {
    DrawCaptionIconSquashed(CaptionIcon::flags + flag, x, y, squash, alpha);
}

void DrawCaptionIconRow1(int flag, i32 x, i32 y, f32 squash, f32 alpha) {
    DrawCaptionIconSquashed(CaptionIcon::largeFlags + flag, x, y, squash, alpha);
}

void DrawCaptionIconRow2(int tyreMaker, i32 x, i32 y, f32 squash, f32 alpha) {
    DrawCaptionIconSquashed(CaptionIcon::tyreMakers + tyreMaker, x, y, squash, alpha);
}

void DrawCaptionIcon47(i32 x, i32 y, f32 alpha) {
    DrawCaptionIconSquashed(CaptionIcon::television, x, y, 1, alpha);
}

void DrawCaptionSymbol(int weatherKind, i32 x, i32 y, f32 squash, f32 alpha) {
    for (const auto& [kind, icon] :
         {std::pair{1, CaptionIcon::sun}, {3, CaptionIcon::lightRain}, {4, CaptionIcon::heavyRain}})
        if (kind == weatherKind)
            DrawCaptionIconSquashed(icon, x, y, squash, alpha);
}

void DrawCaptionPanelPiece(PanelPiece piece, i32 x, i32 y, i32 width, f32 squash, f32 alpha) {
    drawSquashed(int(piece), x, y, width, squash, alpha);
}

void DrawCaptionBarWithMarker(i32 x, i32 y, i32 width, f32 squash, f32 alpha) {
    DrawCaptionPanelPiece(PanelPiece::Dark, x, y, width, squash, alpha);
    DrawCaptionIconSquashed(CaptionIcon::marker, x + (width - TVMetrics::markerWidth) / 2,
                            y + TVMetrics::markerDrop, squash, alpha);
}

f32 RevNeedleAngle(f32 value) {
    constexpr f32 toScale = 0.104719996f, scaleStart = 6000, radiansPerStep = 0.000336599216f,
                  largestAngle = 20000;
    return std::clamp(-pi + (value * toScale - scaleStart) * radiansPerStep, -pi, largestAngle);
}

void DrawRevCounter(i32 x, i32 y, f32 wideValue, f32 thinValue, f32 alpha) {
    DrawCaptionIconSquashed(CaptionIcon::dial, x, y, 1, alpha);
    x += TVMetrics::needleOffsetX;
    y += TVMetrics::needleOffsetY;
    DrawCaptionIconRotated(CaptionIcon::thinNeedle, x, y, 168, 95, RevNeedleAngle(thinValue), alpha);
    DrawCaptionIconRotated(CaptionIcon::wideNeedle, x, y, 148, 83, RevNeedleAngle(wideValue), alpha);
}

void DrawCaptionText(i32 x, i32 y, Align align, StringRef text, f32 squash, f32 alpha, i32 room) {
    printCaption(x, y, align, text, captionColour(255, alpha), 1, squash, room);
}

void DrawCaptionTextDark(i32 x, i32 y, Align align, StringRef text, f32 squash, f32 alpha, i32 room) {
    printCaption(x, y, align, text, captionColour(0, alpha), 1, squash, room);
}

void DrawCaptionTextLarge(i32 x, i32 y, Align align, StringRef text, f32 squash, f32 alpha) {
    printCaption(x, y, align, text, captionColour(255, alpha), 2, squash, anyWidth);
}

}  // namespace corvanta
