#include "sample/gen/menu/menu_pictures.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sample/gen/common/shaping.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/hud/painting.h"
#include "sample/gen/image/flags.h"
#include "sample/gen/image/poster.h"
#include "sample/gen/menu/menu_colours.h"

namespace corvanta::samplegen {
namespace {

using Strokes = std::vector<std::vector<Point>>;

// White where a shape is, for the scripts to tint.
Picture drawMask(int width, int height, const std::function<f32(f32 x, f32 y)>& opacity) {
    return paintPixels(width, height, [&](f32 x, f32 y) { return withOpacity(menuWhite, opacity(x, y)); });
}

bool anyStrokeCovers(const Strokes& strokes, f32 weight, f32 x, f32 y) {
    return std::ranges::any_of(strokes,
                               [&](const auto& stroke) { return strokeCovers(stroke, weight, x, y); });
}

// An arrow that points right and, starting at texel 16, one that points down.
Picture drawArrows() {
    return drawMask(32, 16, [](f32 x, f32 y) {
        return x < 16 ? x > 1.5f && std::abs(y - 6) < (6.5f - x) * 1.05f
                      : y > 1 && std::abs(x - 22) < (7 - y) * 0.8f;
    });
}

// The signs of the pad in cells of 16 x 20, in the order of style.lua. Strokes are in square pixels from the
// middle.
Picture drawButtons(const Glyphs& glyphs) {
    struct Sign {
        const char* colour;
        Strokes strokes;
        Lettering letters;
    };
    const Lettering none(glyphs, "", 0);
    Strokes ring(1);
    for (int i = 0; i <= 16; i++) {
        const f32 angle = f32(i) * std::numbers::pi_v<f32> / 8;
        ring[0].push_back({4.4f * std::cos(angle), 4.4f * std::sin(angle)});
    }
    const std::vector<Sign> signs{
        {"7FB2FF", {{{-3.8f, -3.8f}, {3.8f, 3.8f}}, {{3.8f, -3.8f}, {-3.8f, 3.8f}}}, none},
        {"4FE0A8", {{{0, -5}, {4.8f, 3.4f}, {-4.8f, 3.4f}, {0, -5}}}, none},
        {"F08CD0", {{{-3.4f, -3.5f}, {3.4f, -3.5f}, {3.4f, 3.5f}, {-3.4f, 3.5f}, {-3.4f, -3.5f}}}, none},
        {"FF6B6B", ring, none},
        {"F2F4F7",
         {{{-2.6f, -3.6f}, {4.2f, 0}, {-2.6f, 3.6f}, {-2.6f, -3.6f}, {-1, -1}, {1.5f, 0}, {-1, 1}}},
         none},
        {"F2F4F7", {{{-2.6f, -3}, {-5.6f, 0}, {-2.6f, 3}}, {{2.6f, -3}, {5.6f, 0}, {2.6f, 3}}}, none},
        {"F2F4F7", {}, Lettering(glyphs, "LR", 2)},
        {"F2F4F7", {{{-3, -2.6f}, {0, -5.6f}, {3, -2.6f}}, {{-3, 2.6f}, {0, 5.6f}, {3, 2.6f}}}, none},
        {"F2F4F7", {}, Lettering(glyphs, "L2", 2)},
        {"F2F4F7", {}, Lettering(glyphs, "R2", 2)},
        {"F2F4F7", {}, Lettering(glyphs, "L3", 2)},
        {"F2F4F7", {}, Lettering(glyphs, "R", 2)},
        {"F2F4F7", {{{-4, -1.4f}, {4, -1.4f}, {4, 1.4f}, {-4, 1.4f}, {-4, -1.4f}}}, none},
    };
    return paintPixels(256, 32, [&](f32 across, f32 down) {
        const Sign& sign = signs[size_t(across / 16) % signs.size()];
        const f32 x = (std::fmod(across, 16.0f) - 8) * screenAspect, y = down - 10, radius = std::hypot(x, y);
        if (coversCentred(sign.letters, 6.5f, x, y) || anyStrokeCovers(sign.strokes, 1.9f, x, y))
            return parseColour(sign.colour);
        const Colour face = mix(menuPanel, menuNight, smoothStep(-9, 6, y));
        return withOpacity(radius > 8.6f ? shade(menuGrey, 0.75f - y / 40) : face, radius < 9.8f);
    });
}

// The large flag in the top left corner and the small one below it, each with a rim and the light of a fold.
Picture drawMenuFlags(const std::string& country) {
    Picture sheet(64, 64, menuNight);
    const auto place = [&](int width, int height, int top, f32 gloss) {
        Picture flag = drawFlag(country, width, height);
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) {
                const bool isRim = x == 0 || y == 0 || x == width - 1 || y == height - 1;
                const Colour lit =
                    shade(flag.at(x, y), 1 - gloss * (1 + std::sin(f32(x) * 0.19f + f32(y) * 0.07f)));
                flag.at(x, y) = isRim ? mix(lit, menuGrey, 0.35f) : lit;
            }
        lay(sheet, flag, 0, top);
    };
    place(48, 40, 0, 0.08f);
    place(16, 12, 48, 0);
    return sheet;
}

// Dark blue that is lit from above, over a floor. It is shown twice as large.
Picture drawWall() {
    const Colour dark = parseColour("070C17"), lit = parseColour("142036");
    return drawPicture(256, 256, [&](f32 x, f32 y) {
        const f32 glow = std::exp(-2.4f * (std::pow(x - 0.62f, 2.0f) + std::pow((y - 0.42f) * 1.35f, 2.0f)));
        return mix(dark, lit, 0.08f + 0.85f * glow);
    });
}

// Diagonal bands of several widths. It repeats.
Picture drawBands() {
    return drawMask(128, 128, [](f32 x, f32 y) {
        const f32 across = std::fmod(x + y / 2, 64.0f);
        const auto band = [=](f32 from, f32 to) {
            return smoothStep(from, from + 0.8f, across) * smoothStep(to, to - 0.8f, across);
        };
        return band(2, 26) * (1 - across / 34) + 0.9f * band(29, 31.5f) + 0.45f * band(42, 50);
    });
}

Picture drawGlow() {
    return drawMask(
        128, 128, [](f32 x, f32 y) { return std::pow(smoothStep(63, 0, std::hypot(x - 64, y - 64)), 1.5f); });
}

// The turntable from above: a brushed plate with a lit rim.
Picture drawFloor() {
    return drawPicture(256, 128, [](f32 x, f32 y) {
        const f32 radius = 2 * std::hypot(x - 0.5f, y - 0.5f), angle = std::atan2(y - 0.5f, x - 0.5f);
        const f32 sheen = std::pow(std::abs(std::sin(angle + 0.5f)), 4.0f);
        Colour plate = mix(parseColour("5A6E92"), parseColour("22314F"), smoothStep(0.1f, 0.95f, radius));
        plate = shade(plate, 0.9f + 0.22f * sheen - (std::abs(radius - 0.8f) < 0.005f ? 0.2f : 0));
        const f32 rim = smoothStep(0.016f, 0.006f, std::abs(radius - 0.945f));
        const f32 spill = 0.3f * smoothStep(1, 0.95f, radius);
        if (radius > 0.945f)
            return withOpacity(menuOrange, std::max(rim, spill));
        return mix(plate, menuAmber, rim);
    });
}

// A road to the horizon, behind the sketch of the instruments.
Picture drawRoad() {
    constexpr f32 horizon = 0.42f;
    return drawPicture(256, 256, [](f32 x, f32 y) {
        if (y < horizon)
            return mix(parseColour("16294A"), parseColour("4A6C9E"), y / horizon);
        const f32 near = y - horizon + 0.02f, aside = std::abs(x - 0.5f) / near;
        const bool stripe = int(1.2f / near) % 2;
        const Colour ground = aside < 0.85f ? parseColour("2A3140")
                              : aside < 1   ? parseColour(stripe ? "A03040" : "AEB6C4")
                                            : parseColour("1E3A34");
        return mix(parseColour("3A5478"), ground, smoothStep(0, 0.2f, near));
    });
}

// The game's name in metal letters. Sizes are those of its capitals, in pixels.
Colour logoAt(const Lettering& name, f32 capitals, f32 x, f32 up) {
    const f32 scale = 10 / capitals, letterX = x * screenAspect * scale + name.width() / 2,
              height = up * scale;
    if (name.covers(letterX, height))
        return height > 4.6f
                   ? mix(parseColour("DCE5F2"), menuWhite, smoothStep(4.6f, 9, height))
                   : mix(parseColour("E8EEF8"), parseColour("9FB0C8"), smoothStep(-1, 4.6f, height));
    return withOpacity(menuNight, name.covers(letterX - 0.35f, height + 0.45f, 0.15f) ? 0.85f : 0);
}

// A stripe that ends in a chequered flag, between two places from the middle. It is three squares high.
Colour stripeAt(f32 reach, f32 square, f32 x, f32 down) {
    const f32 along = x + down * 0.2f, chequersFrom = reach - 8 * square;
    if (down < 0 || down > 3 * square || std::abs(along) > reach)
        return withOpacity(menuNight, 0);
    if (along < chequersFrom)
        return withOpacity(mix(menuOrange, menuAmber, (along + reach) / (2 * reach)),
                           down > 2 * square - (along + reach) / (chequersFrom + reach) * 2 * square);
    return withOpacity(menuWhite, f32((int((along - chequersFrom) / square) + int(down / square)) % 2));
}

// The logo for the title bar, in the picture's top left 96 x 24.
Picture drawBadge(const Glyphs& glyphs) {
    const Lettering name(glyphs, "CORVANTA", 2.3f, 0.25f);
    const f32 capitals = 88 * screenAspect * 10 / name.width();
    return paintPixels(128, 32, [&](f32 x, f32 y) {
        return y < 17.5f ? logoAt(name, capitals, x - 48, 15 - y) : stripeAt(45, 2, x - 47, y - 18);
    });
}

}  // namespace

Picture drawLogo(const Glyphs& glyphs) {
    const Lettering name(glyphs, "CORVANTA", 2.5f, 0.25f),
        below(glyphs, "G R A N D   P R I X   R A C I N G", 1.7f, 0.25f);
    constexpr f32 capitals = 54;
    const f32 reach = name.width() * capitals / 10 / screenAspect / 2;
    return paintPixels(512, 128, [&](f32 x, f32 y) {
        if (y < 80)
            return logoAt(name, capitals, x - 256, 68 - y);
        if (y < 102)
            return stripeAt(reach, 4, x - 252, y - 84);
        return withOpacity(menuGrey, coversCentred(below, 11, (x - 250) * screenAspect, y - 114));
    });
}

void drawMenuPictures(const std::string& made) {
    const auto write = [&](const std::string& name, const Picture& picture) {
        writeTexture(made + "/Frontend/Textures/Menu/" + name + ".mip", picture, Levels::One);
    };
    const Glyphs glyphs = readGlyphs();
    const Strokes tick{{{2.5f, 8.5f}, {5.5f, 12.5f}, {12, 3.5f}}};
    write("corner", drawMask(8, 8, [](f32 x, f32 y) { return x * screenAspect + y > 8; }));
    write("slope", drawMask(8, 32, [](f32 x, f32 y) { return x / 8 + y / 32 > 1; }));
    write("tick", drawMask(16, 16, [&](f32 x, f32 y) { return anyStrokeCovers(tick, 2.2f, x, y); }));
    write("arrows", drawArrows());
    write("buttons", drawButtons(glyphs));
    write("wall", drawWall());
    write("bands", drawBands());
    write("glow", drawGlow());
    write("floor", drawFloor());
    write("road", drawRoad());
    write("logo", drawLogo(glyphs));
    write("badge", drawBadge(glyphs));
    const Table countries = readTables("tables/world.txt").at("countries");
    for (const Row& country : countries)
        write("Flags/" + country["letters"], drawMenuFlags(country["name"]));
}

}  // namespace corvanta::samplegen
