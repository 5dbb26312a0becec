#pragma once

#include "core/text/strings.h"
#include "ui/widgets/fe_colour.h"
#include "ui/widgets/fe_resource_cache.h"
#include "ui/widgets/point.h"

namespace corvanta {

// Measures and draws one line of text. Without a font it measures 0 and draws nothing.
class Pen {
public:
    static constexpr int longestText = 1024;  // what follows is cut off

    // The part of the text that is at the position. Scripts use the numbers.
    enum Alignment : i32 { Left = 0, Top = 0, Centre = 1, Right = 2, Bottom = 2 };

    Pen(int x = 0, int y = 0, FEColour colour = neutralColour) : colours(colour), position{f32(x), f32(y)} {}

    void setFont(StringRef name);  // with its extension
    FEFont* font() const;          // the font that looks right on the display

    f32 height() const;
    f32 width(StringRef text) const;
    void draw(StringRef text) const;

    // Breaks a text at its line feeds, and at spaces into lines of at most `lineWidth`. A word is never
    // split.
    Strings paginate(StringRef text, f32 lineWidth, f32& widest) const;

    CornerColours colours;  // of each glyph
    Point position;
    f32 scaleX = 1, scaleY = 1;
    i32 alignH = Left, alignV = Bottom;
    bool subpixels = false;             // else the text begins on a whole pixel
    bool flipX = false, flipY = false;  // mirror each glyph

private:
    Point topLeftOf(StringRef text) const;

    FEResourceCache::Use resource, wideResource;
};

}  // namespace corvanta
