#pragma once

#include <unordered_map>

#include "core/text/string_ref.h"

namespace corvanta {

// Lengths are pixels at scale 1.
struct FontGlyph {
    static constexpr u16 overshoot = 8;  // of uRight and vBottom: half a texel

    f32 width = 0, height = 0;
    u16 uLeft = 0, uRight = 0, vTop = 0, vBottom = 0;  // sixteenths of a texel
    f32 advance = 0;
    f32 bearing = 0;                       // from the pen to the left edge
    std::unordered_map<u16, f32> kerning;  // by the code of the character before
};

// The measurements of the letters of a ".font" file.
class FontMetrics {
public:
    // The name has no extension. A missing font has no glyphs.
    explicit FontMetrics(StringRef name) { loadText(name); }

    const FontGlyph* findGlyph(u16 code) const;  // null for a character without a glyph
    static f32 kerning(const FontGlyph& glyph, u16 previousCode);
    f32 measure(StringRef text) const;  // from the first letter's ink to the last one's

    i32 tallest = 0;

protected:
    FontMetrics() = default;
    bool loadText(StringRef name);  // false, with a line on the console, when the file is missing

    std::unordered_map<u16, FontGlyph> glyphs;
};

}  // namespace corvanta
