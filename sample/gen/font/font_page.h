#pragma once

#include <string>
#include <vector>

#include "sample/gen/common/lettering.h"

namespace corvanta::samplegen {

// Whole pixels, so that upright and level strokes are sharp; the slant is a share of the height.
struct FontStyle {
    int height;  // of a line
    int capitals, small, tails;
    f32 pen;
    f32 slant;
    f32 width;  // share of the letters' own
    f32 shadow;
};

// All letters of a font side by side in one texture.
class FontPage {
public:
    FontPage(const Glyphs& glyphs, const FontStyle& fontStyle);

    std::vector<u8> texture() const;  // white in 16 steps of opacity, over as many of its shadow
    std::string description() const;  // where each letter lies, and how far the next one is

private:
    struct Letter {
        int code;
        int width, bearing, advance;
        std::vector<u8> opacity;  // 0 to 15, rows of the width, as high as the line
        int x = 0, y = 0;         // on the page
    };

    Letter draw(int code, const Glyph& glyph) const;
    void arrange();

    const FontStyle style;
    std::vector<Letter> letters;
    int pageWidth = 0, pageHeight = 0;
};

}  // namespace corvanta::samplegen
