#pragma once

#include "ui/draw/screen_2d.h"

namespace corvanta {

// Pixels.
struct TVMetrics {
    static constexpr i32 cellWidth = 16, cellHeight = 21;
    static constexpr i32 cellWidth2 = 2 * cellWidth, cellHeight2 = 2 * cellHeight;
    static constexpr i32 textDrop = 2, textMargin = 3;  // from the top and the side of a cell
    static constexpr i32 nameWidth = 108, wideNameWidth = 162, titleWidth = 200;  // of lines
    static constexpr i32 sentenceWidth = 320;
    static constexpr i32 timeWidth = 80, lapTimeWidth = 60;
    static constexpr i32 markerWidth = 52, markerDrop = 4;
    static constexpr i32 needleOffsetX = 66, needleOffsetY = 88;  // the middle of the rev counter
};

// Numbers of icons.
struct CaptionIcon {
    static constexpr int flags = 0, largeFlags = 13, tyreMakers = 26;  // the first of each row
    static constexpr int marker = 45, television = 47;
    static constexpr int lightRain = 49, heavyRain = 50, sun = 51;
    static constexpr int dial = 52, wideNeedle = 53, thinNeedle = 54;  // on a texture of their own
    static constexpr int count = 55;
};
Rect CaptionIconTexels(int icon);  // none for a number without an icon

// Icons that are one texel wide, and stretched.
enum class PanelPiece { Blue = 29, Orange = 30, Dark = 31, Light = 32, TallBlue = 37, TallOrange = 38 };

}  // namespace corvanta
