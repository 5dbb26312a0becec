#include "sample/gen/movie/waving_flag.h"

#include <numbers>

#include "core/maths/vector.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/image/poster.h"
#include "sample/gen/image/triangle.h"
#include "sample/gen/menu/menu_colours.h"

namespace corvanta::samplegen {
namespace {

constexpr int flagSide = 128, flagPictures = 50;
constexpr int fineSide = 4 * flagSide;  // as it is painted
constexpr f32 staffLean = 0.2f;         // like the logo's letters

// Places are heights of the picture from its top left corner, with z towards the eye.
f32 staffAt(f32 y) { return 0.29f - staffLean * y; }

// u runs from the staff to the free end, v downwards. All waves come round in one turn of the phase.
v4f clothAt(f32 u, f32 v, f32 phase) {
    const auto wave = [phase](f32 turns, f32 rounds) {
        return std::sin(2 * std::numbers::pi_v<f32> * (turns - rounds * phase));
    };
    const f32 loose = std::pow(u, 0.7f);
    const f32 swell = wave(1.55f * u - 0.42f * v, 2), ripple = wave(3.1f * u + 0.5f * v, 3);
    const f32 depth = loose * (0.085f * swell + 0.017f * ripple), y = 0.15f + 0.58f * v;
    return {staffAt(y) + 0.97f * u - 0.025f * loose * wave(1.55f * u - 0.42f * v + 0.25f, 2),
            y + 0.07f * u * u + 0.52f * depth + 0.02f * u * wave(0.6f * u, 1), depth, 0};
}

Colour clothColour(f32 u, f32 v, f32 phase) {
    constexpr f32 step = 0.004f;
    const v4f here = clothAt(u, v, phase), lamp{-0.62f, -0.42f, 0.66f, 0};
    const v4f normal = cross(clothAt(u + step, v, phase) - here, clothAt(u, v + step, phase) - here);
    const f32 facing = std::max(dot(normal, lamp) / length(normal), 0.0f),
              sheen = 0.2f * std::pow(facing, 6.0f);
    const bool isWhite = (int(u * 6.999f) + int(v * 4.999f)) % 2;
    return isWhite ? mix({0.27f, 0.32f, 0.43f}, menuWhite, smoothStep(-0.15f, 0.95f, facing))
                   : mix({0.02f, 0.025f, 0.04f}, menuGrey, 0.1f * facing + sheen);
}

void paintCloth(Picture& picture, f32 phase) {
    constexpr int columns = 140, rows = 40;  // whole numbers to a square
    for (int i = 0; i < columns * rows; i++) {
        const auto corner = [&](int right, int down) {
            const v4f place = clothAt(f32(i / rows + right) / columns, f32(i % rows + down) / rows, phase);
            return Point{place.x / screenAspect * fineSide, place.y * fineSide};
        };
        const Colour colour =
            clothColour((f32(i / rows) + 0.5f) / columns, (f32(i % rows) + 0.5f) / rows, phase);
        const auto paint = [&](int x, int y, const auto&) { picture.at(x, y) = colour; };
        forEachPixel({corner(0, 0), corner(1, 0), corner(1, 1)}, fineSide, fineSide, paint);
        forEachPixel({corner(0, 0), corner(1, 1), corner(0, 1)}, fineSide, fineSide, paint);
    }
}

void paintStaff(Picture& picture) {
    constexpr f32 radius = 0.014f, top = 0.115f;
    for (int row = 0; row < fineSide; row++)
        for (int column = 0; column < fineSide / 4; column++) {
            const f32 y = f32(row) / fineSide, aside = f32(column) / fineSide * screenAspect - staffAt(y);
            const Colour metal = mix(menuWhite, menuPanel, smoothStep(-radius, 1.6f * radius, aside));
            Colour& pixel = picture.at(column, row);
            if (std::hypot(aside, y - top) < 2 * radius)
                pixel = mix(menuAmber, menuOrange, smoothStep(-radius, radius, aside + y - top));
            else if (y > top && std::abs(aside) < radius)
                pixel = mix(pixel, metal, smoothStep(0.94f, 0.8f, y));
        }
}

}  // namespace

Footage wavingFlag() {
    return {flagSide, flagSide, flagPictures, [](int number) {
                Picture picture(fineSide, fineSide, menuNight);
                paintCloth(picture, f32(number) / flagPictures);
                paintStaff(picture);
                return halved(halved(picture));
            }};
}

}  // namespace corvanta::samplegen
