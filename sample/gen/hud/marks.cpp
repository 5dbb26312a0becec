#include "sample/gen/hud/painting.h"
#include "sample/gen/hud/signs.h"

#include <algorithm>

namespace corvanta::samplegen {
namespace {

constexpr Colour markWhite{1, 1, 1}, markShadow{0.02f, 0.03f, 0.06f};

// A figure with a shadow, so that it can be read over any picture. It returns a clear colour beside itself.
Picture withShadow(int width, int height, const std::function<Colour(f32 x, f32 y)>& figure) {
    return paintPixels(width, height, [&](f32 x, f32 y) {
        const Colour colour = figure(x, y);
        return colour.a > 0 ? colour : withOpacity(markShadow, 0.7f * figure(x - 1.5f, y - 1.5f).a);
    });
}

Picture drawPadButton(Colour colour, const std::vector<std::vector<Point>>& strokes) {
    return paintPixels(16, 16, [&](f32 x, f32 y) {
        const f32 radius = std::hypot(x - 8, y - 8);
        const bool inked = std::ranges::any_of(
            strokes, [&](const auto& stroke) { return strokeCovers(stroke, 1.6f, x, y); });
        return inked ? colour
                     : withOpacity(radius > 6.9f ? parseColour("9FB0C8") : markShadow, radius < 7.8f);
    });
}

}  // namespace

void drawMarks(const std::string& made) {
    const auto write = [&](const std::string& name, const Picture& picture) {
        writeTexture(made + "/Frontend/Textures/" + name + ".mip", picture, Levels::One);
    };
    const Glyphs glyphs = readGlyphs();
    const Colour orange = parseColour("FF7A1A"), clear = withOpacity(markShadow, 0);
    const Lettering title(glyphs, "CORVANTA", 1.9f, 0.22f),
        subtitle(glyphs, "GRAND PRIX RACING", 1.6f, 0.22f), studio(glyphs, "ASHDENE WORKS", 1.6f);

    write("Demo/GameTitle", withShadow(256, 64, [&](f32 x, f32 y) {
              const f32 slanted = x + (y - 44) * 0.22f;
              if (title.covers((x - 10) / 2.3f, (36 - y) / 2.3f) ||
                  subtitle.covers((x - 8) / 0.9f, (60 - y) / 0.9f))
                  return markWhite;
              return y > 42 && y < 46 && slanted > 8 && slanted < 10 + title.width() * 2.3f ? orange : clear;
          }));
    write("Demo/StudioLogo", withShadow(128, 32, [&](f32 x, f32 y) {
              const bool onChequer =
                  x > 100 && x < 124 && y > 2 && y < 14 && (int(x / 4) + int((y + 2) / 4)) % 2;
              return onChequer                                                           ? orange
                     : studio.covers((x - 124) / 0.8f + studio.width(), (28 - y) / 0.8f) ? markWhite
                                                                                         : clear;
          }));
    write("Common/ButtonCross",
          drawPadButton(parseColour("7FB2FF"), {{{5, 5}, {11, 11}}, {{11, 5}, {5, 11}}}));
    write("Common/ButtonTriangle",
          drawPadButton(parseColour("4FE0A8"), {{{8, 4}, {11.8f, 10.6f}, {4.2f, 10.6f}, {8, 4}}}));
}

}  // namespace corvanta::samplegen
