#include "ui/widgets/pen.h"

#include <cmath>

#include "render/textures/texture.h"
#include "ui/draw/font.h"

namespace corvanta {
namespace {

StringRef cutForPen(StringRef text) { return {text.text, std::min(text.length, Pen::longestText)}; }

f32 shareBefore(i32 alignment) {
    return alignment == Pen::Centre ? 0.5f : alignment == Pen::Right ? 1.0f : 0.0f;
}

}  // namespace

void Pen::setFont(StringRef name) {
    resource = FEResourceCache::Use(name);
    wideResource = FEResourceCache::Use(WideFont(name));
}

FEFont* Pen::font() const {
    const FEResourceCache::Use& shown = IsDisplayWide() ? wideResource : resource;
    return shown ? shown->font.get() : nullptr;
}

f32 Pen::height() const { return font() ? f32(font()->tallest) * scaleY : 0; }

f32 Pen::width(StringRef text) const { return font() ? font()->measure(cutForPen(text)) * scaleX : 0; }

Point Pen::topLeftOf(StringRef text) const {
    const f32 x = position.x - (alignH == Left ? 0 : shareBefore(alignH) * width(text));
    const f32 y = position.y + shareBefore(alignV) * height();
    return subpixels ? Point{x, y} : Point{std::floor(x), std::floor(y)};
}

void Pen::draw(StringRef text) const {
    FEFont* const letters = font();
    if (!letters || !letters->page)
        return;

    static FEQuad quads[longestText];
    size_t count = 0;
    auto [x, top] = topLeftOf(text);
    u8 previous = 0;
    for (const u8 code : cutForPen(text)) {
        if (const FontGlyph* const glyph = letters->findGlyph(code)) {
            x += FEFont::kerning(*glyph, previous) * scaleX;
            const f32 left = x + glyph->bearing * scaleX;
            x += glyph->advance * scaleX;

            FEEdges window = letters->windowOf(*glyph);
            if (flipX)
                std::swap(window.left, window.right);
            if (flipY)
                std::swap(window.bottom, window.top);
            if (glyph->height != 0)
                quads[count++] = {{left, left + glyph->width * scaleX, top - glyph->height * scaleY, top},
                                  window};
        }
        previous = code;
    }
    if (count == 0)
        return;

    letters->setSmooth(scaleX != 1 || scaleY != 1);
    Texture::Bind(letters->page.get());
    FERenderState blended{.blend = FEBlend::ByAlpha};
    const FEStateScope scope(blended);
    FEView::get()->drawQuads({quads, count}, colours, true);
}

Strings Pen::paginate(StringRef text, f32 lineWidth, f32& widest) const {
    Strings lines;
    widest = 0;
    if (text.empty())
        return lines;

    String spaced = text;
    spaced.replaceAll("\n", " \n ");
    for (Strings words = split(spaced, ' '); !words.empty();) {
        String line = words.popFront();
        while (line != "\n" && !words.empty()) {
            if (words[0] == "\n") {
                words.popFront();
                break;
            }
            String longer(line, " ", words[0]);
            if (width(longer) > lineWidth)
                break;
            words.popFront();
            line = std::move(longer);
        }
        line.removeChar('\r');
        line.removeChar('\n');
        widest = std::max(widest, width(line));
        lines.push_back(line);
    }
    return lines;
}

}  // namespace corvanta
