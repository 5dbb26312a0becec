#include "sample/gen/image/flags.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <map>
#include <numbers>
#include <stdexcept>

// A design returns the colour at x, y: from 0 to 1 of the cloth's width and height, from the top of the
// hoist.
namespace corvanta::samplegen {
namespace {

constexpr f32 clothAspect = 1.6f;  // discs and stars are round on a flag of this shape

constexpr Colour dye(u32 rgb) {
    return {f32(rgb >> 16) / 255, f32(rgb >> 8 & 0xFF) / 255, f32(rgb & 0xFF) / 255};
}
constexpr Colour flagWhite = dye(0xF8F8F8), flagRed = dye(0xCE1126), flagNavy = dye(0x0A2472);

Colour bands(f32 across, std::initializer_list<Colour> colours) {
    return colours.begin()[std::min(size_t(across * f32(colours.size())), colours.size() - 1)];
}

// Radii are shares of the height.
bool inDisc(f32 dx, f32 dy, f32 radius) { return std::hypot(dx * clothAspect, dy) < radius; }

bool inStar(f32 dx, f32 dy, f32 radius, int points) {
    constexpr f32 waist = 0.42f;  // of the radius
    const f32 halfSector = std::numbers::pi_v<f32> / f32(points),
              distance = std::hypot(dx * clothAspect, dy) / radius;
    const f32 angle = std::abs(std::remainder(std::atan2(dx * clothAspect, -dy), 2 * halfSector));
    const f32 along = distance * std::cos(angle), aside = distance * std::sin(angle);
    return aside * (1 - waist * std::cos(halfSector)) < (1 - along) * waist * std::sin(halfSector);
}

Colour britain(f32 x, f32 y) {
    const f32 dx = std::abs(x - 0.5f), dy = std::abs(y - 0.5f);
    if (dx < 0.055f || dy < 0.1f)
        return flagRed;
    if (dx < 0.09f || dy < 0.167f)
        return flagWhite;
    const f32 offDiagonal = ((x < 0.5f) == (y < 0.5f) ? dx - dy : dy - dx);  // the red saltire is set aside
    return offDiagonal > 0 && offDiagonal < 0.075f ? flagRed
           : std::abs(offDiagonal) < 0.112f        ? flagWhite
                                                   : flagNavy;
}

Colour australia(f32 x, f32 y) {
    if (x < 0.5f && y < 0.5f)
        return britain(2 * x, 2 * y);
    constexpr struct {
        f32 x, y, radius;
    } stars[] = {{0.25f, 0.75f, 0.15f},  {0.75f, 0.17f, 0.075f}, {0.625f, 0.44f, 0.075f},
                 {0.86f, 0.37f, 0.075f}, {0.75f, 0.83f, 0.075f}, {0.8f, 0.54f, 0.042f}};
    const auto covers = [=](const auto& star) { return inStar(x - star.x, y - star.y, star.radius, 7); };
    return std::ranges::any_of(stars, covers) ? flagWhite : flagNavy;
}

Colour brazil(f32 x, f32 y) {
    if (inDisc(x - 0.5f, y - 0.5f, 0.25f))
        return inDisc(x - 0.41f, y - 1, 0.6f) && !inDisc(x - 0.41f, y - 1, 0.555f) ? flagWhite
                                                                                   : dye(0x002776);
    return std::abs(x - 0.5f) / 0.415f + std::abs(y - 0.5f) / 0.38f < 1 ? dye(0xFFDF00) : dye(0x009B3A);
}

Colour canada(f32 x, f32 y) {
    // The leaf's right half, from its tip to the foot of its stem, in heights from the middle.
    constexpr f32 leaf[][2] = {{0, -0.41f},     {0.07f, -0.28f},  {0.15f, -0.31f}, {0.115f, -0.08f},
                               {0.22f, -0.18f}, {0.245f, -0.12f}, {0.36f, -0.14f}, {0.325f, -0.02f},
                               {0.375f, 0.01f}, {0.19f, 0.17f},   {0.21f, 0.245f}, {0.018f, 0.22f},
                               {0.018f, 0.42f}, {0, 0.42f}};
    const f32 dx = std::abs(x - 0.5f) * clothAspect, dy = y - 0.5f;
    bool inLeaf = false;
    for (size_t i = 1; i < std::size(leaf); i++) {
        const f32 *a = leaf[i - 1], *b = leaf[i];
        if ((a[1] > dy) != (b[1] > dy) && dx < a[0] + (dy - a[1]) / (b[1] - a[1]) * (b[0] - a[0]))
            inLeaf = !inLeaf;
    }
    return inLeaf || std::abs(x - 0.5f) > 0.25f ? dye(0xD80621) : flagWhite;
}

Colour usa(f32 x, f32 y) {
    constexpr f32 cantonWidth = 0.4f, cantonHeight = 7 / 13.0f;
    if (x >= cantonWidth || y >= cantonHeight)
        return int(y * 13) % 2 ? flagWhite : dye(0xB22234);
    const f32 column = std::round(x / cantonWidth * 12), row = std::round(y / cantonHeight * 10);
    const bool hasStar = column >= 1 && column <= 11 && row >= 1 && row <= 9 && int(column + row) % 2 == 0;
    return hasStar && inStar(x - column * cantonWidth / 12, y - row * cantonHeight / 10, 0.03f, 5)
               ? flagWhite
               : dye(0x3C3B6E);
}

}  // namespace

Picture drawFlag(const std::string& country, int width, int height) {
    static const std::map<std::string, Colour (*)(f32, f32)> designs{
        {"Australia", australia},
        {"Brazil", brazil},
        {"Britain", britain},
        {"Canada", canada},
        {"Colombia",
         [](f32, f32 y) {
             return bands(y, {dye(0xFCD116), dye(0xFCD116), dye(0x003893), flagRed});
         }},
        {"Finland",
         [](f32 x, f32 y) {
             return std::abs(x - 0.36f) < 0.085f || std::abs(y - 0.5f) < 0.136f ? dye(0x003580) : flagWhite;
         }},
        {"France",
         [](f32 x, f32) {
             return bands(x, {dye(0x0055A4), flagWhite, dye(0xEF4135)});
         }},
        {"Germany",
         [](f32, f32 y) {
             return bands(y, {dye(0x101010), dye(0xDD0000), dye(0xFFCE00)});
         }},
        {"Italy",
         [](f32 x, f32) {
             return bands(x, {dye(0x009246), flagWhite, dye(0xCE2B37)});
         }},
        {"Japan", [](f32 x, f32 y) { return inDisc(x - 0.5f, y - 0.5f, 0.3f) ? dye(0xBC002D) : flagWhite; }},
        {"Netherlands",
         [](f32, f32 y) {
             return bands(y, {dye(0xAE1C28), flagWhite, dye(0x21468B)});
         }},
        {"Spain", [](f32, f32 y) { return std::abs(y - 0.5f) < 0.25f ? dye(0xF1BF00) : dye(0xAA151B); }},
        {"USA", usa},
    };
    const auto design = designs.find(country);
    if (design == designs.end())
        throw std::runtime_error("There is no flag of " + country);
    return drawPicture(width, height, design->second);
}

}  // namespace corvanta::samplegen
