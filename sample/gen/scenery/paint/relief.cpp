#include "sample/gen/scenery/paint/relief.h"

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/common/side_by_side.h"

namespace corvanta::samplegen::park {
namespace {

// The light comes from the left, so that every mountain has a lit and a dark side, wherever one looks.
constexpr v4f towardsLight{-0.74f, 0.6f, -0.3f};  // to the right, up, and away from the eye

f32 slopeAt(int column, int row, u32 seed, f32 x, f32 y) {
    u32 h = seed * 0x9E3779B1u + u32(column) * 0x85EBCA77u + u32(row) * 0xC2B2AE3Du;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    h = (h ^ h >> 12) * 0x297A2D39u;
    const f32 angle = f32((h ^ h >> 15) >> 8) * (2 * pi / f32(1 << 24));
    return std::cos(angle) * x + std::sin(angle) * y;
}

}  // namespace

f32 swell(FarPlace place, f32 width, u32 seed) {
    const int around = std::max(1, int(std::lround(360 / width)));
    const f32 x = place.round * f32(around), y = place.out / width;
    const f32 left = std::floor(x), low = std::floor(y), u = x - left, v = y - low;
    const auto corner = [&](int across, int up) {
        const int column = ((int(left) + across) % around + around) % around;
        return slopeAt(column, int(low) + up, seed, u - f32(across), v - f32(up));
    };
    const f32 across = smoothStep(u);
    return 1.4f * std::lerp(std::lerp(corner(0, 0), corner(1, 0), across),
                            std::lerp(corner(0, 1), corner(1, 1), across), smoothStep(v));
}

f32 swells(FarPlace place, f32 width, int octaves, u32 seed) {
    f32 sum = 0, strength = 1;
    for (int i = 0; i < octaves; i++, width /= 2, strength /= 2)
        sum += strength * swell(place, width, seed + u32(i));
    return sum;
}

f32 crests(FarPlace place, f32 width, int octaves, u32 seed) {
    f32 sum = 0, all = 0, strength = 1, above = 1;
    for (int i = 0; i < octaves; i++, width *= 0.47f, strength *= 0.5f) {
        const f32 crest = 1 - std::abs(swell(place, width, seed + u32(i)));
        sum += strength * crest * crest * above;
        all += strength;
        above = std::clamp(1.6f * crest * crest, 0.0f, 1.0f);  // hollows are smooth
    }
    return sum / all;
}

Relief::Relief(int columnsAround, f32 beltDepth, const std::function<f32(FarPlace)>& heightAt)
    : columns(columnsAround),
      depth(beltDepth),
      heights(size_t(columns) * rows),
      lit(heights),
      level(heights) {
    sideBySide(rows, [&](size_t row) {
        for (int column = 0; column < columns; column++)
            heights[IndexOf(column, int(row))] =
                heightAt({(f32(column) + 0.5f) / f32(columns), f32(row) * depth / (rows - 1)});
    });
    Light();
}

// Each row throws its shadows along itself, since the light comes from the side.
void Relief::Light() {
    const f32 width = 360 / f32(columns), step = depth / (rows - 1);
    const f32 fall = width * -towardsLight.y / towardsLight.x, softness = 0.35f;
    const v4f light = platform::safeNormalise(towardsLight);
    sideBySide(rows, [&](size_t line) {
        const int row = int(line), before = std::max(row - 1, 0), behind = std::min(row + 1, rows - 1);
        f32 shadow = -1e9f;
        for (int pass = -columns / 4; pass < columns; pass++) {
            const int column = (pass + columns) % columns;
            const auto height = [&](int across, int out) {
                return heights[IndexOf((column + across + columns) % columns, out)];
            };
            const f32 here = height(0, row);
            shadow = std::max(shadow - fall, here);
            const v4f normal = platform::safeNormalise(
                v4f{(height(-2, row) - height(2, row)) / (4 * width), 1,
                    (height(0, before) - height(0, behind)) / (f32(behind - before) * step)});
            const f32 shaded = smoothStep(0.02f, softness, shadow - here);
            lit[IndexOf(column, row)] =
                std::clamp(0.12f + 1.05f * dot(normal, light), 0.0f, 1.0f) * (1 - 0.75f * shaded);
            level[IndexOf(column, row)] = normal.y;
        }
    });
}

Relief::Hit Relief::HitAt(int column, int row, f32 share, f32 height) const {
    share = std::clamp(share, 0.0f, 1.0f);
    const auto between = [&](const std::vector<f32>& values) {
        return std::lerp(values[IndexOf(column, row - 1)], values[IndexOf(column, row)], share);
    };
    return {{(f32(column) + 0.5f) / f32(columns), (f32(row - 1) + share) * depth / (rows - 1)},
            height,
            between(lit),
            between(level)};
}

}  // namespace corvanta::samplegen::park
