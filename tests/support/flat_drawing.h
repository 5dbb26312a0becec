#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/testing.h"
#include "ui/draw/font.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {

// The engine with the sample disc and English texts, ready to draw flat things. Once is enough.
void startFlatDrawing();

// What a piece of code draws in a frame of its own, read back from the drawing registers.
class FlatDrawing {
public:
    struct Sprite {
        Rect place, texels;
        u32 colour;
        bool textured;
    };
    struct Line {
        std::string text;
        Rect place;  // of all its letters
        u32 colour;
    };

    explicit FlatDrawing(const std::function<void()>& draw, u32 background = 0xFF707070);

    std::string text() const;                         // of all lines in their order, with "|" between them
    const Line* line(const std::string& text) const;  // the first with this text; null when there is none
    const Sprite* spriteAt(i32 x, i32 y) const;       // the topmost textured one that is no letter

    std::vector<Line> lines;  // in the fonts of the HUD and the captions
    std::vector<Sprite> sprites;
    platform::testing::Frame picture;
};

}  // namespace corvanta
