#include "sample/gen/font/font_page.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "render/textures/mip_file.h"
#include "sample/gen/common/elements.h"

namespace corvanta::samplegen {
namespace {

constexpr int firstCode = 32;  // below are pieces of letters
constexpr int steps = 15;      // of opacity

}  // namespace

FontPage::FontPage(const Glyphs& glyphs, const FontStyle& fontStyle) : style(fontStyle) {
    for (const auto& [code, glyph] : glyphs)
        if (code >= firstCode)
            letters.push_back(draw(code, glyph));
    arrange();
}

// Points move to where the pen fills whole pixels. The heights that letters share fall on the same rows.
FontPage::Letter FontPage::draw(int code, const Glyph& glyph) const {
    const f32 pen = style.pen, scale = (f32(style.capitals) - pen) / Glyph::capitalHeight * style.width;
    const struct {
        f32 drawn, wanted;  // below the middle of the pen
    } heights[] = {{-3, f32(-style.tails)},
                   {0, 0},
                   {7, f32(style.small) - std::round(pen)},
                   {Glyph::capitalHeight, f32(style.capitals) - std::round(pen)},
                   {13.4f, f32(style.height - style.tails) - std::round(pen)}};
    const auto move = [&](Point p) {
        int i = 0;
        while (i < 3 && p.y > heights[i + 1].drawn)
            i++;
        const f32 share = (p.y - heights[i].drawn) / (heights[i + 1].drawn - heights[i].drawn);
        const f32 y =
            std::round(heights[i].wanted + share * (heights[i + 1].wanted - heights[i].wanted)) + pen / 2;
        return Point{std::round(p.x * scale) + pen / 2 + style.slant * y, y};
    };

    Letter letter{
        code, 0, 0, int(std::round(glyph.width * scale) + std::round(pen) + std::round(pen / 2)), {}};
    if (glyph.lines.empty())
        return letter;
    std::vector<std::vector<Point>> strokes;
    f32 left = 1000, right = -1000;
    for (const Curve& line : glyph.lines) {
        strokes.push_back(line.points(move));
        for (const Point& point : strokes.back()) {
            left = std::min(left, point.x - pen / 2);
            right = std::max(right, point.x + pen / 2);
        }
    }
    letter.bearing = int(std::floor(left));
    letter.width = int(std::ceil(right)) - letter.bearing + (style.shadow > 0);

    constexpr int parts = 8;
    for (int row = 0; row < style.height; row++)
        for (int column = 0; column < letter.width; column++) {
            int inked = 0;
            for (int i = 0; i < parts * parts; i++) {
                const f32 x = f32(letter.bearing + column) + (f32(i % parts) + 0.5f) / parts;
                const f32 y = f32(style.height - style.tails - row) - (f32(i / parts) + 0.5f) / parts;
                inked += std::any_of(strokes.begin(), strokes.end(),
                                     [&](const auto& stroke) { return strokeCovers(stroke, pen, x, y); });
            }
            letter.opacity.push_back(u8((inked * steps + parts * parts / 2) / (parts * parts)));
        }
    return letter;
}

// Places the letters in rows, with a free pixel between neighbours, on the smallest page that holds them all.
void FontPage::arrange() {
    constexpr int largestSide = 512;
    for (int size = 0;; size++) {
        pageWidth = 64 << (size + 1) / 2;
        pageHeight = 64 << size / 2;
        if (pageWidth > largestSide)
            throw std::runtime_error("a font is too large for its texture");
        int x = 0, y = 0;
        for (Letter& letter : letters) {
            if (x + letter.width > pageWidth) {
                x = 0;
                y += style.height + 1;
            }
            letter.x = x;
            letter.y = y;
            x += letter.width + 1;
        }
        if (y + style.height <= pageHeight)
            return;
    }
}

std::vector<u8> FontPage::texture() const {
    std::vector<u8> texels(size_t(pageWidth) * pageHeight);
    for (const Letter& letter : letters)
        for (size_t i = 0; i < letter.opacity.size(); i++)
            texels[size_t(letter.y + int(i) / letter.width) * pageWidth + letter.x + int(i) % letter.width] =
                letter.opacity[i];
    if (style.shadow > 0)
        for (size_t i = size_t(pageWidth) + 1; i < texels.size(); i++)
            texels[i] |= u8((texels[i - size_t(pageWidth) - 1] & steps) << 4);

    std::vector<u32> palette;
    for (u32 i = 0; i < (style.shadow > 0 ? 256 : 16); i++) {
        const f32 ink = f32(i & steps) / steps, shadow = f32(i >> 4) / steps * style.shadow;
        const f32 alpha = ink + (1 - ink) * shadow, light = alpha > 0 ? ink / alpha : 1;
        palette.push_back(0x010101 * u32(std::lround(light * 255)) | u32(std::lround(alpha * 128)) << 24);
    }
    return WriteMip(pageWidth, pageHeight, style.shadow > 0 ? 8 : 4, palette, {texels});
}

std::string FontPage::description() const {
    std::string lines;
    for (const Letter& letter : letters) {
        const int height = letter.width ? style.height : 0;
        lines += "<char><code>" + std::to_string(letter.code) + "</code>";
        for (const int field : {letter.width, height, letter.x, letter.y, letter.x + letter.width,
                                letter.y + height, letter.bearing})
            lines += std::to_string(field) + ',';
        lines += std::to_string(letter.advance) + "</char>\n";
    }
    return enclose("font", lines);
}

}  // namespace corvanta::samplegen
