#include "ui/captions/caption_icons.h"

#include <array>

namespace corvanta {
namespace {

constexpr std::array<Rect, CaptionIcon::count> iconTexels = [] {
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

}  // namespace

Rect CaptionIconTexels(int icon) {
    return icon >= 0 && icon < CaptionIcon::count ? iconTexels[size_t(icon)] : Rect{};
}

}  // namespace corvanta
