#include "ui/draw/font_metrics.h"

#include <cstdio>
#include <vector>

#include "core/text/strings.h"
#include "platform/numbers.h"

namespace corvanta {
namespace {

constexpr size_t longFormFields = 8;  // with fewer, a line gives neither bearing nor advance
constexpr f32 shortFormSpacing = 2;

FontGlyph glyphFrom(std::vector<StringRef> fields) {
    const bool isShort = fields.size() < longFormFields;
    fields.resize(std::max(fields.size(), longFormFields));
    const auto texel = [&](size_t field) { return u16(u32(fields[field].toInt(0)) * 16); };

    FontGlyph glyph;
    glyph.width = fields[0].toFloat(0);
    glyph.height = fields[1].toFloat(0);
    glyph.uLeft = texel(2);
    glyph.vTop = texel(3);
    glyph.uRight = u16(texel(4) + FontGlyph::overshoot);
    glyph.vBottom = u16(texel(5) + FontGlyph::overshoot);
    glyph.bearing = isShort ? 0 : fields[6].toFloat(0);
    glyph.advance = isShort ? glyph.width + shortFormSpacing : fields[7].toFloat(0);
    for (size_t i = longFormFields; i + 1 < fields.size(); i += 2)
        glyph.kerning[u16(fields[i].toInt(0))] = fields[i + 1].toFloat(0);
    return glyph;
}

}  // namespace

bool FontMetrics::loadText(StringRef name) {
    const String file(name, ".font");
    Strings lines;
    if (!lines.load(file, true)) {
        std::printf("%s is missing\n", file.text);
        return false;
    }

    bool hasShortLines = false;
    Strings font = getElement(lines, "font");
    for (Strings letter; !(letter = getElement(font, "char")).empty();) {
        const Strings fields = split(letter[0].afterLast(">"), ',');
        hasShortLines |= size_t(fields.size()) < longFormFields;
        const FontGlyph glyph = glyphFrom({fields.begin(), fields.end()});
        glyphs.emplace(u16(elementText(letter, "code").toInt(0)), glyph);
        tallest = std::max(tallest, platform::truncToInt(glyph.height));
    }
    if (hasShortLines)
        glyphs.emplace(' ', FontGlyph{.width = 4.5f, .advance = 11, .kerning = {}});
    return true;
}

const FontGlyph* FontMetrics::findGlyph(u16 code) const {
    const auto found = glyphs.find(code);
    return found != glyphs.end() ? &found->second : nullptr;
}

f32 FontMetrics::kerning(const FontGlyph& glyph, u16 previousCode) {
    const auto found = glyph.kerning.find(previousCode);
    return found != glyph.kerning.end() ? found->second : 0;
}

f32 FontMetrics::measure(StringRef text) const {
    f32 width = 0;
    const FontGlyph* last = nullptr;
    u8 previous = 0;
    for (const u8 code : text) {
        const FontGlyph* const glyph = findGlyph(code);
        if (!glyph)
            continue;
        if (!last)
            width -= glyph->bearing;
        width += glyph->advance + kerning(*glyph, previous);
        last = glyph;
        previous = code;
    }
    return last ? width + last->bearing + last->width - last->advance : 0;
}

}  // namespace corvanta
