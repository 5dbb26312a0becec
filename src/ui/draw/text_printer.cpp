#include "ui/draw/text_printer.h"

#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {
namespace {

using platform::truncToInt;

StringRef printedPart(StringRef text) { return {text.text, std::min(text.length, TextPrinter::longestText)}; }

f32 letterGaps(StringRef text) { return f32(std::max(printedPart(text).length - 1, 0)); }

// The share of a length that is before the anchor.
f32 shareBefore(i32 alignment) { return alignment == 1 ? 0.5f : alignment == 2 ? 1.0f : 0.0f; }

f32 firstBearing(const Font& font, StringRef text) {
    for (const u8 code : text)
        if (const FontGlyph* const glyph = font.findGlyph(code))
            return glyph->bearing;
    return 0;
}

}  // namespace

void TextPrinter::draw(StringRef text) const {
    text = printedPart(text);
    if (text.empty())
        return;
    const RenderTarget& target = Display::DrawTarget();
    f32 penX = f32(x) + f32(2048 - target.width / 2);
    if (horizontalAlign != Align::Left)
        penX -= measure(text) * shareBefore(i32(horizontalAlign));
    penX -= firstBearing(*font, text) * scaleX;
    const f32 penY = f32(y) + f32(2048 - target.height / 2) -
                     f32(font->tallest) * scaleY * shareBefore(i32(verticalAlign));

    Texture::Bind(font->texture.get());
    GsChunkWriter writer;
    writer.Set(gs::PRIM, texturedSprites);
    writer.Set(gs::RGBAQ, gs::rgbaq(colour, 0));
    const u32 top = gs::fixed4(truncToInt(penY));
    // Smoothed letters are sharp only if they start at the middle of their first texel.
    const u32 inset = font->texture->settings.magFilter ? 8 : 0;
    u8 previous = 0;
    for (const u8 code : text) {
        const u8 before = std::exchange(previous, code);
        const FontGlyph* const glyph = font->findGlyph(code);
        if (!glyph)
            continue;
        penX += Font::kerning(*glyph, before) * scaleX;
        const u32 left = gs::fixed4(truncToInt(penX + glyph->bearing * scaleX));
        const u32 right = left + gs::fixed4(truncToInt(glyph->width * scaleX));
        const u32 bottom = top + gs::fixed4(truncToInt(glyph->height * scaleY));
        writer.Set(gs::UV, gs::uv(glyph->uLeft + inset, glyph->vTop + inset));
        writer.Set(gs::XYZ2, gs::xyz2(left, top >> target.vShift, 0));
        writer.Set(gs::UV, gs::uv(glyph->uRight, glyph->vBottom));
        writer.Set(gs::XYZ2, gs::xyz2(right, bottom >> target.vShift, 0));
        penX += (glyph->advance + tracking) * scaleX;
    }
}

f32 TextPrinter::measure(StringRef text) const {
    return (font->measure(printedPart(text)) + tracking * letterGaps(text)) * scaleX;
}

void TextPrinter::condense(StringRef text, f32 room) {
    constexpr f32 tightestTracking = -0.6f;
    const f32 excess = measure(text) - room;
    if (excess <= 0 || letterGaps(text) == 0)
        return;
    tracking = std::max(tracking - excess / scaleX / letterGaps(text), tightestTracking);
    scaleX *= std::min(1.0f, (room + 1) / measure(text));
}

}  // namespace corvanta
