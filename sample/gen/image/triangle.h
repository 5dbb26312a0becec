#pragma once

#include <algorithm>
#include <array>
#include <cmath>

#include "sample/gen/common/lettering.h"

namespace corvanta::samplegen {

// Calls paint(x, y, shares) for each pixel whose middle lies in the triangle; the shares are those of its
// corners there.
template <class Paint>
void forEachPixel(const std::array<Point, 3>& corners, int width, int height, const Paint& paint) {
    constexpr f32 tolerance = 1e-4f;  // triangles that meet leave no gap
    const auto& [a, b, c] = corners;
    const f32 area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
    if (std::abs(area) < 1e-6f)
        return;
    const auto [left, right] = std::minmax({a.x, b.x, c.x});
    const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
    for (int y = std::max(0, int(top)); y <= std::min(height - 1, int(bottom)); y++)
        for (int x = std::max(0, int(left)); x <= std::min(width - 1, int(right)); x++) {
            const f32 dx = f32(x) + 0.5f - a.x, dy = f32(y) + 0.5f - a.y;
            const f32 ofB = (dx * (c.y - a.y) - (c.x - a.x) * dy) / area;
            const f32 ofC = ((b.x - a.x) * dy - dx * (b.y - a.y)) / area;
            const std::array<f32, 3> shares{1 - ofB - ofC, ofB, ofC};
            if (std::ranges::min(shares) >= -tolerance)
                paint(x, y, shares);
        }
}

}  // namespace corvanta::samplegen
