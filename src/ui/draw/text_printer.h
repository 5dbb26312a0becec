#pragma once

#include "ui/draw/font.h"

namespace corvanta {

enum class Align : i32 { Left, Centre, Right };
enum class VerticalAlign : i32 { Top, Centre, Bottom };

// Draws a line of text. It is only a few values: keep one, or make one for each line.
struct TextPrinter {
    static constexpr int longestText = 200;  // the rest is cut off

    void draw(StringRef text) const;
    f32 measure(StringRef text) const;
    void condense(StringRef text, f32 room);  // until it fits: closer letters at first, then narrower ones

    const Font* font;
    i32 x = 0, y = 0;  // the anchor, in pixels
    u32 colour = 0x80808080;
    Align horizontalAlign = Align::Left;
    VerticalAlign verticalAlign = VerticalAlign::Top;
    f32 scaleX = 1, scaleY = 1;
    f32 tracking = 0;  // added between two letters, before the scale
};

}  // namespace corvanta
