#include "sample/gen/image/materials.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen {

Picture drawCarbon() {
    constexpr int threads = 16;
    const Colour base = parseColour("2B2C31");
    return drawPicture(32, 32, [&](f32 x, f32 y) {
        // Twill: each thread passes over two others, one place further in each row.
        const int column = int(x * threads), row = int(y * threads);
        const bool across = (column + row) % 4 < 2;
        const f32 place = across ? y * threads - f32(row) : x * threads - f32(column);
        return shade(base, (across ? 1.08f : 0.9f) * (0.92f + 0.12f * std::sin(place * pi)));
    });
}

Picture drawDark() {
    return drawPicture(32, 32, [](f32 x, f32 y) {
        return shade(parseColour("1A1A1D"), 0.85f + 0.3f * noise(x, y, 4, 3, 7));
    });
}

Picture drawTread(const Glyphs& glyphs) {
    constexpr f32 length = 0.785f, width = 0.5f;  // of the piece in metres, at the height of the writing
    constexpr f32 writingFrom = 0.055f, writingHeight = 0.13f;
    constexpr f32 grooves[] = {0.36f, 0.453f, 0.547f, 0.64f};
    const Lettering maker(glyphs, "KOVO", 2.4f, 0.1f);
    const Colour wall = parseColour("29292C"), rubber = parseColour("353538"), mark = parseColour("E8E8E4");
    return drawPicture(128, 64, [&](f32 x, f32 y) {
        const f32 grain = 0.92f + 0.16f * noise(x, y, 8, 4, 3);
        if (y < 0.25f) {  // the outer side: the maker's name twice, within a ring
            if (y > 0.212f && y < 0.232f)
                return mark;
            const f32 scale = 10 / (writingHeight * width);
            const f32 px = (x - 0.5f) * length * scale + maker.width() / 2,
                      py = (y - writingFrom) * width * scale;
            if (maker.covers(px, py))
                return mark;
        }
        if (y < 0.29f || y > 0.71f)
            return shade(wall, grain);
        for (const f32 groove : grooves)
            if (std::abs(y - groove) < 0.011f)
                return shade(rubber, 0.45f);
        return shade(rubber, grain * (1 + 0.12f * smoothStep(0.25f, 0, std::abs(y - 0.5f))));
    });
}

Picture drawRim() {
    constexpr int spokes = 7;
    constexpr f32 edge = 0.487f, ring = 0.42f, hub = 0.15f, nut = 0.075f;  // radii
    const Colour metal = parseColour("A4A7AE"), nutColour = parseColour("C8A23C");
    return drawPicture(64, 64, [&](f32 x, f32 y) {
        const f32 dx = x - 0.5f, dy = y - 0.5f, radius = std::sqrt(dx * dx + dy * dy);
        const f32 sector = std::atan2(dy, dx) / (2 * pi) * spokes,
                  fromSpoke = std::abs(sector - std::round(sector));
        const f32 beside = fromSpoke * 2 * pi / spokes * radius;  // the way from the spoke's middle
        const f32 half =
            0.028f + 0.03f * smoothStep(0.25f, ring, radius) + 0.02f * smoothStep(0.24f, hub, radius);
        if (radius < nut)
            return shade(nutColour, 0.7f + 0.4f * smoothStep(nut, 0, radius));
        if (radius < hub)
            return shade(metal, 0.72f + 0.25f * smoothStep(nut, hub, radius));
        if (radius > ring)
            return shade(metal, radius > edge - 0.02f ? 0.7f : 1.08f);
        Colour spoke = shade(metal, 1.02f - 0.3f * smoothStep(0, half, beside));
        spoke.a = beside < half ? 1 : 0;
        return spoke;
    });
}

Picture drawShadow() {
    return drawPicture(64, 64, [](f32 x, f32 y) {
        const f32 radius = std::sqrt((x - 0.5f) * (x - 0.5f) + (y - 0.5f) * (y - 0.5f));
        return Colour{0, 0, 0, 0.7f * smoothStep(0.48f, 0.1f, radius)};
    });
}

}  // namespace corvanta::samplegen
