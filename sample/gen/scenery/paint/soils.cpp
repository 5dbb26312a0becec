#include "sample/gen/scenery/paint/soils.h"

#include <cmath>
#include <utility>

#include "sample/gen/common/dice.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen::park::paint {
namespace {

// The distances to the nearest and the second nearest of points that are scattered over a square: one in each
// of its cells. It repeats.
std::pair<f32, f32> scattered(f32 u, f32 v, int cells, u32 seed) {
    f32 first = 9, second = 9;
    const f32 x = u * f32(cells), y = v * f32(cells);
    for (int row = int(y) - 1; row <= int(y) + 1; row++)
        for (int column = int(x) - 1; column <= int(x) + 1; column++) {
            Dice dice(seed + u32((row + cells) % cells * cells + (column + cells) % cells) * 977);
            const f32 distance = std::hypot(f32(column) + dice.between(0.1f, 0.9f) - x,
                                            f32(row) + dice.between(0.1f, 0.9f) - y);
            if (distance < first)
                second = std::exchange(first, distance);
            else
                second = std::min(second, distance);
        }
    return {first, second};
}

}  // namespace

Picture sand(const Colours& colours) {
    Canvas canvas = cloudy(128, colours, 4, 200);
    canvas.each([](f32 u, f32 v, Colour& colour) {
        const f32 bend = 2.6f * noise(u, v, 3, 2, 201);
        const f32 ripple = std::sin(2 * pi * (v * 11 + u * 2 + bend));
        colour = shade(colour, 1 + 0.05f * ripple * smoothStep(0.3f, 0.7f, noise(u, v, 4, 2, 202)));
    });
    canvas.grain(0.045f, 203);
    return canvas;
}

Picture saltCrust(const Colours& colours) {
    Canvas canvas = cloudy(256, {colours.begin(), colours.end() - 1}, 5, 204);
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        const f32 bent = 0.02f * (noise(u, v, 12, 2, 206) - 0.5f);
        const auto [first, second] =
            scattered(std::fmod(u + bent + 1, 1.0f), std::fmod(v - bent + 1, 1.0f), 9, 205);
        const f32 ridge = smoothStep(0.13f, 0.02f, second - first), fade = noise(u, v, 6, 2, 207);
        colour = mix(colour, colours.back(), ridge * smoothStep(0.25f, 0.6f, fade));
        colour = shade(colour, 1 + 0.05f * smoothStep(0.1f, 0.3f, second - first) - 0.03f);
    });
    canvas.grain(0.025f, 208);
    return canvas;
}

Picture heath(const Colours& colours) {
    const Colours ground(colours.begin(), colours.end() - 2);
    Canvas canvas = cloudy(256, ground, 6, 210);
    Dice dice(211);
    for (int i = 0; i < 1500; i++) {
        const Point place{dice.between(0, 256), dice.between(0, 256)};
        const f32 size = dice.between(1.5f, 4.5f);
        const bool blooms = noise(place.x / 256, place.y / 256, 5, 2, 212) > dice.between(0.3f, 0.68f);
        const Colour leaf = blooms ? mix(colours.end()[-2], colours.back(), dice.between(0, 1))
                                   : shade(dice.oneOf(ground), dice.between(0.8f, 1.1f));
        canvas.ellipse({place.x, place.y + size * 0.5f}, size, size * 0.75f,
                       withAlpha(shade(ground[0], 0.6f), 0.5f));
        canvas.ellipse(place, size, size * 0.7f, withAlpha(leaf, 0.75f));
    }
    canvas.grain(0.09f, 213);
    return canvas;
}

Picture dryEarth(const Colours& colours) {
    Canvas canvas = cloudy(256, colours, 5, 214);
    canvas.mottle(32, 3, 0.06f, 215);
    speckle(canvas, 900, 1.1f,
            {withAlpha(shade(colours.front(), 0.7f), 0.5f), withAlpha(colours.back(), 0.6f)}, 216);
    speckle(canvas, 110, 2.4f, {withAlpha(shade(colours.front(), 0.62f), 0.4f)}, 217);
    canvas.grain(0.06f, 218);
    return canvas;
}

Picture leafLitter(const Colours& colours) {
    Canvas canvas = cloudy(256, {shade(colours[0], 0.8f), colours[0]}, 6, 220);
    Colours leaves(colours.begin(), colours.end());
    for (Colour& leaf : leaves)
        leaf.a = 0.75f;
    speckle(canvas, 5200, 1.5f, leaves, 221);
    canvas.mottle(5, 3, 0.09f, 222);
    return canvas;
}

Picture cliff(const Colours& colours) {
    Canvas canvas(128, 256);
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        const f32 bent = v + 0.04f * (noise(u, v, 3, 3, 224) - 0.5f);
        const f32 layer = noise(0.2f, std::fmod(bent + 1, 1.0f), 14, 3, 225);
        const f32 cracks = noise(u * 8, std::fmod(bent + 1, 1.0f), 2, 3, 226);
        colour = shade(ramp(colours, 0.5f + 1.7f * (layer - 0.5f)),
                       0.8f + 0.4f * cracks - 0.3f * smoothStep(0.42f, 0.3f, cracks));
    });
    canvas.mottle(10, 3, 0.06f, 227);
    canvas.grain(0.04f, 228);
    return canvas;
}

Picture rowsOf(const Colours& colours) {
    constexpr int rows = 8;
    Canvas canvas = cloudy(128, {shade(colours[0], 0.94f), shade(colours[0], 1.06f)}, 6, 230);
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        const f32 across = std::fmod(u * rows, 1.0f);
        const f32 ragged = 0.31f + 0.16f * (noise(u * 4, v, 10, 2, 231) - 0.5f);
        const f32 body = smoothStep(ragged, ragged - 0.08f, std::abs(across - 0.45f));
        const Colour leaf =
            mix(colours[1], colours[2], smoothStep(0.75f, 0.2f, across) * (0.5f + noise(u, v, 24, 2, 232)));
        colour = mix(
            mix(colour, shade(colours[0], 0.55f), 0.7f * smoothStep(0.3f, 0.05f, std::abs(across - 0.8f))),
            leaf, body);
    });
    canvas.grain(0.07f, 233);
    return canvas;
}

Picture flowerBands(const Colours& colours) {
    const size_t bands = colours.size() - 1;
    Canvas canvas(256, 128);
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        const f32 place = u * f32(bands), inBand = std::fmod(place, 1.0f);
        const f32 rows = 0.5f + 0.5f * std::sin(2 * pi * inBand * 5 + 0.6f * noise(u, v, 8, 2, 235));
        const Colour flower = colours[1 + size_t(place) % bands];
        const f32 path = smoothStep(0.05f, 0.02f, std::min(inBand, 1 - inBand));
        colour =
            mix(mix(shade(colours[0], 0.85f), flower, 0.45f + 0.55f * rows), shade(colours[0], 0.8f), path);
    });
    canvas.grain(0.09f, 236);
    return canvas;
}

Picture slabs(const Colours& colours) {
    constexpr f32 side = 16;
    Canvas canvas(128, 128, shade(colours.front(), 0.7f));
    Dice dice(240);
    for (f32 y = 0; y < 128; y += side)
        for (f32 x = 0; x < 128; x += side)
            canvas.fill(Area{x, y, side, side}.inset(0.5f), ramp(colours, dice.between(0, 1)));
    canvas.mottle(4, 3, 0.05f, 241);
    canvas.grain(0.03f, 242);
    return canvas;
}

Picture cobbles(const Colours& colours) {
    Canvas canvas(128, 128);
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        const auto [first, second] = scattered(u, v, 18, 243);
        colour = shade(ramp(colours, noise(u, v, 18, 1, 244)),
                       0.62f + 0.45f * smoothStep(0, 0.3f, second - first));
    });
    canvas.mottle(4, 3, 0.05f, 245);
    return canvas;
}

Picture openWater(const Colours& colours) {
    Canvas canvas = cloudy(128, {colours.begin(), colours.end() - 1}, 6, 246);
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        const f32 crest = std::sin(2 * pi * (v * 6 + 1.4f * noise(u, v, 4, 3, 247)));
        colour = mix(colour, colours.back(), 0.5f * smoothStep(0.75f, 1, crest) * noise(u, v, 7, 2, 248));
        colour = shade(colour, 1 + 0.05f * crest);
    });
    canvas.grain(0.02f, 249);
    return canvas;
}

Picture foam() {
    Canvas canvas(256, 64, grey(0.97f, 0));
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        f32 cover = 0;
        for (const f32 line : {0.2f, 0.5f, 0.84f}) {
            const f32 crest = line + 0.13f * (noise(u, line, 8, 3, 250) - 0.5f);
            const f32 behind = crest - v;  // the wave runs to larger v
            cover = std::max(cover, smoothStep(-0.03f, 0, behind) * smoothStep(0.17f, 0.02f, behind) *
                                        (0.35f + 0.65f * smoothStep(0.3f, 0.5f, noise(u, v, 30, 2, 251))) *
                                        smoothStep(0.28f, 0.45f, noise(u, line, 5, 2, 252) + 0.4f * line));
        }
        colour.a = 0.9f * cover;
    });
    return canvas;
}

}  // namespace corvanta::samplegen::park::paint
