#include <numbers>

#include "sample/gen/common/tables.h"
#include "sample/gen/hud/painting.h"
#include "sample/gen/hud/signs.h"
#include "sample/gen/image/flags.h"
#include "ui/captions/caption_icons.h"

namespace corvanta::samplegen {
namespace {

constexpr int atlasSide = 256;
constexpr Colour captionWhite{1, 1, 1};
const Colour captionNavy = parseColour("0E1726"), captionBlue = parseColour("2E4A7D"),
             captionOrange = parseColour("FF7A1A");

// Lighter at the top, and with a dark last row that parts it from the band below.
Colour bandColour(Colour colour, f32 y, f32 height) {
    const f32 down = y / height;
    return y > height - 2 ? shade(colour, 0.78f)
                          : shade(mix(colour, captionWhite, 0.10f * (1 - down)), 1 - 0.08f * down);
}

class AtlasPage {
public:
    // The colour is asked for in pixels from the icon's middle.
    void paint(int icon, const std::function<Colour(f32 x, f32 y)>& colourAt) {
        const Rect cell = CaptionIconTexels(icon);
        const int width = cell.right - cell.left, height = cell.bottom - cell.top;
        paste(paintPixels(width, height,
                          [&](f32 x, f32 y) { return colourAt(x - f32(width) / 2, y - f32(height) / 2); }),
              cell.left, cell.top);
    }
    void paintBand(int icon, Colour colour) {
        const f32 height = f32(CaptionIconTexels(icon).bottom - CaptionIconTexels(icon).top);
        paint(icon, [&](f32, f32 y) { return bandColour(colour, y + height / 2, height); });
    }
    void paintFlag(int icon, const Picture& flag) {
        const Rect cell = CaptionIconTexels(icon);
        paintBand(icon, captionNavy);
        paste(flag, (cell.left + cell.right - flag.width) / 2, (cell.top + cell.bottom - flag.height) / 2);
    }

    Picture picture{atlasSide, atlasSide, withOpacity(captionNavy, 0)};

private:
    void paste(const Picture& piece, int left, int top) {
        for (int y = 0; y < piece.height; y++)
            for (int x = 0; x < piece.width; x++)
                picture.at(left + x, top + y) = piece.at(x, y);
    }
};

Colour smallCellGround(f32 y) { return bandColour(captionNavy, y + 10.5f, 21); }

Colour sunAt(f32 x, f32 y) {
    const f32 radius = std::hypot(x, y);
    const bool onRay = radius > 4.8f && radius < 7 && std::cos(8 * std::atan2(y, x)) > 0.3f;
    return radius < 3.6f || onRay ? parseColour("FFC928") : smallCellGround(y);
}

Colour rainAt(f32 x, f32 y, f32 streakPitch, f32 cloudLight) {
    if (std::hypot(x + 3.2f, y + 2) < 2.9f || std::hypot(x, y + 4) < 3.6f ||
        std::hypot(x - 3.4f, y + 2) < 2.8f || (std::abs(x) < 3.3f && std::abs(y + 1) < 1.8f))
        return shade(captionWhite, cloudLight);
    const bool onStreak =
        y > 2 && y < 7.5f && std::abs(x) < 6 && std::fmod(x + y * 0.4f + 20, streakPitch) < 1.2f;
    return onStreak ? parseColour("5AB4FF") : smallCellGround(y);
}

Picture drawMainIcons(const Glyphs& glyphs) {
    AtlasPage page;
    const Table countries = readTables("tables/world.txt").at("countries");
    for (int i = 0; i < int(countries.size()); i++) {
        page.paintFlag(CaptionIcon::flags + i, drawFlag(countries[size_t(i)]["name"], 14, 11));
        page.paintFlag(CaptionIcon::largeFlags + i, drawFlag(countries[size_t(i)]["name"], 28, 22));
    }
    for (const auto& [piece, colour] : {std::pair{PanelPiece::Blue, captionBlue},
                                        {PanelPiece::Orange, captionOrange},
                                        {PanelPiece::Dark, captionNavy},
                                        {PanelPiece::Light, parseColour("F2F4F7")},
                                        {PanelPiece::TallBlue, captionBlue},
                                        {PanelPiece::TallOrange, captionOrange}})
        page.paintBand(int(piece), colour);

    // The tyre makers' initials, in the colours of their tyres' rings.
    int maker = CaptionIcon::tyreMakers;
    for (const auto& mark : {std::pair{"K", captionWhite}, {"L", parseColour("FFD21E")}}) {
        const Lettering initial(glyphs, mark.first, 2.4f);
        page.paint(maker++, [&](f32 x, f32 y) {
            return std::hypot(x, y * 0.9f) < 6.8f && !coversCentred(initial, 7, x, y) ? mark.second
                                                                                      : smallCellGround(y);
        });
    }

    page.paint(CaptionIcon::sun, sunAt);
    page.paint(CaptionIcon::lightRain, [](f32 x, f32 y) { return rainAt(x, y, 5, 0.92f); });
    page.paint(CaptionIcon::heavyRain, [](f32 x, f32 y) { return rainAt(x, y, 2.8f, 0.62f); });

    const Lettering timekeeper(glyphs, "ORBEK", 1.9f, 0.2f), series(glyphs, "GP", 2.3f, 0.22f),
        channel(glyphs, "LIVE", 2.2f, 0.22f);
    page.paint(CaptionIcon::marker, [&](f32 x, f32 y) {
        return withOpacity(captionOrange, coversCentred(timekeeper, 9, x, y + 1.5f));
    });
    page.paint(CaptionIcon::television, [&](f32 x, f32 y) {
        if (std::abs(x + y * 0.22f) > 29 || std::abs(y + 5) > 21)
            return withOpacity(captionNavy, 0);
        if (y > 4)
            return coversCentred(channel, 7, x + 2, y - 10) ? captionNavy : captionOrange;
        return coversCentred(series, 18, x - 2, y + 11) ? captionWhite : bandColour(captionBlue, y + 26, 40);
    });
    return page.picture;
}

// 6,000 to 20,000 turns a minute, clockwise from the left over three quarters of a circle.
Picture drawRevCounter(const Glyphs& glyphs) {
    constexpr f32 anglePerThousand = 1.5f * std::numbers::pi_v<f32> / 14;
    std::vector<Lettering> numbers;
    for (int thousands = 6; thousands <= 20; thousands += 2)
        numbers.emplace_back(glyphs, std::to_string(thousands), 1.7f);

    AtlasPage page;
    page.paint(CaptionIcon::dial, [&](f32 x, f32 y) {
        const f32 radius = std::hypot(x, y),
                  mark = (std::atan2(y, x) + std::numbers::pi_v<f32>) / anglePerThousand;
        if (radius > 63)
            return withOpacity(captionBlue, radius < 65.5f);
        if (radius > 55 && mark < 14.1f && std::abs(mark - std::round(mark)) < 0.05f)
            return mark > 12.5f ? captionOrange : captionWhite;
        for (size_t i = 0; i < numbers.size(); i++) {
            const f32 angle = f32(2 * i) * anglePerThousand;
            if (coversCentred(numbers[i], 9, x + 44 * std::cos(angle), y + 44 * std::sin(angle)))
                return captionWhite;
        }
        return captionNavy;
    });
    // Needles are drawn without blending, so they lie on the colour of the dial.
    page.paint(CaptionIcon::wideNeedle, [](f32 x, f32 y) {
        return std::abs(x + 1) < (y + 40) / 20 || std::hypot(x + 1, y - 23) < 7 ? captionOrange : captionNavy;
    });
    page.paint(CaptionIcon::thinNeedle,
               [](f32 x, f32) { return std::abs(x + 0.5f) < 1 ? captionWhite : captionNavy; });
    return page.picture;
}

}  // namespace

void drawCaptionAtlas(const std::string& made) {
    const Glyphs glyphs = readGlyphs();
    writeTexture(made + "/TVOverlays/mainIcons.mip", drawMainIcons(glyphs), Levels::One);
    writeTexture(made + "/TVOverlays/rpmMeter.mip", drawRevCounter(glyphs), Levels::One);
    writeTexture(made + "/TVOverlays/textures/white.mip", Picture(16, 16, captionWhite), Levels::One);
}

}  // namespace corvanta::samplegen
