#pragma once

#include <array>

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

inline constexpr std::array<Rect, CaptionIcon::count> captionIconTexels = [] {
    constexpr i32 w = TVMetrics::cellWidth, h = TVMetrics::cellHeight;
    constexpr struct {
        int count;
        i32 left, top, width, height;
    } rows[] = {{13, 0, 0, w, h},      {8, 0, 84, 2 * w, 2 * h}, {5, 0, 126, 2 * w, 2 * h},
                {2, 0, 22, w, h},      {8, 32, 22, 1, h},        {8, 51, 22, 1, 2 * h},
                {1, 0, 168, 32, 42},   {1, 32, 169, 53, 16},     {1, 184, 132, 63, 42},
                {1, 143, 181, 72, 52}, {1, 146, 130, 63, 43},    {3, 96, 21, w, h},
                {1, 0, 0, 132, 176},   {1, 140, 23, 19, 74},     {1, 165, 33, 8, 64}};
    std::array<Rect, CaptionIcon::count> icons{};
    size_t next = 0;
    for (const auto& [count, left, top, width, height] : rows)
        for (int i = 0; i < count; i++)
            icons[next++] = {left + i * width, top, left + (i + 1) * width, top + height};
    return icons;
}();

// Empty for a number without an icon.
constexpr Rect CaptionIconTexels(int icon) {
    return icon >= 0 && icon < CaptionIcon::count ? captionIconTexels[size_t(icon)] : Rect{};
}

// Icons that are one texel wide, and stretched.
enum class PanelPiece { Blue = 29, Orange = 30, Dark = 31, Light = 32, TallBlue = 37, TallOrange = 38 };

}  // namespace corvanta
