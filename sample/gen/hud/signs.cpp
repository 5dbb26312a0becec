#include "sample/gen/hud/signs.h"

#include "sample/gen/commands.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/hud/painting.h"

namespace corvanta::samplegen {
namespace {

constexpr int signSide = 64;
constexpr Colour signWhite{1, 1, 1}, signGround{0.03f, 0.04f, 0.06f, 0.72f};

// The colours are asked for in square pixels. On the screen a pixel is a third wider than high, and a sign
// covers as many across as down.
Picture paintSignFace(const std::function<Colour(f32 x, f32 y)>& colourAt) {
    constexpr f32 middle = signSide / 2, pixelAspect = 4 / 3.0f;
    return paintPixels(signSide, signSide,
                       [&](f32 x, f32 y) { return colourAt(middle + (x - middle) * pixelAspect, y); });
}

// A dark disc with a rim. Rim and figure are white, for the HUD to colour.
Picture drawRoundSign(const std::function<bool(f32 x, f32 y)>& figureCovers) {
    return paintSignFace([&](f32 x, f32 y) {
        const f32 radius = std::hypot(x - 32, y - 32);
        if (radius > 31)
            return withOpacity(signGround, 0);
        return (radius > 27.5f && radius < 30) || figureCovers(x, y) ? signWhite : signGround;
    });
}

// An arrow along a line, with its head at the end.
Picture drawArrowSign(const std::string& line) {
    const std::vector<Point> points = Curve(line).points();
    const Point end = points.back(), before = points[points.size() - 2];
    const f32 step = std::hypot(end.x - before.x, end.y - before.y);
    const Point way{(end.x - before.x) / step, (end.y - before.y) / step};
    return drawRoundSign([&](f32 x, f32 y) {
        const f32 along = (x - end.x) * way.x + (y - end.y) * way.y,
                  across = (x - end.x) * way.y - (y - end.y) * way.x;
        return strokeCovers(points, 7, x, y) || (along >= 0 && std::abs(across) < 9.5f - along * 0.8f);
    });
}

// A cloth that waves from its pole; without a colour it is chequered.
Picture drawMarshalFlag(const std::string& colour) {
    constexpr f32 left = 9, clothWidth = 51, clothHeight = 38;
    constexpr Colour hem{0.05f, 0.05f, 0.07f}, pole{0.85f, 0.86f, 0.88f};
    return paintSignFace([&](f32 x, f32 y) {
        const f32 u = (x - left) / clothWidth, phase = u * 7.5f - y * 0.035f;
        const f32 v = (y - 8 - 3.4f * std::sqrt(std::max(u, 0.0f)) * std::sin(phase) - 5 * u) / clothHeight;
        if (y > 3 && y < 62 && std::abs(x - 7.5f) < 2.4f)
            return std::abs(x - 7.3f) < 1.4f ? pole : hem;
        const f32 inside =
            std::min({u * clothWidth + 1, (1 - u) * clothWidth, v * clothHeight, (1 - v) * clothHeight});
        if (inside < 0)
            return withOpacity(hem, inside > -1 && u > 0 ? 0.8f : 0);
        const f32 square = (int(u * 6) + int(v * 4)) % 2 ? 1 : 0.08f;
        const Colour cloth = colour.empty() ? Colour{square, square, square} : parseColour(colour);
        const f32 light = std::cos(phase);  // the folds that face up shine, also on a black cloth
        return light < 0 ? mix(cloth, signWhite, -0.16f * light) : shade(cloth, 1 - 0.26f * light);
    });
}

// Its lens lies over that of the unlit lamp, and its glow reaches beyond.
Picture drawLitLamp(Colour colour) {
    return paintPixels(16, 16, [&](f32 x, f32 y) {
        const f32 radius = std::hypot(x - 6.5f, y - 6.5f);
        if (radius < 3.8f)
            return mix(colour, signWhite, std::max(0.75f - radius * 0.3f, 0.0f));
        return withOpacity(colour, std::max(0.6f - (radius - 3.8f) * 0.27f, 0.0f));
    });
}

Picture drawDot(Colour middle) {
    return paintPixels(8, 8, [&](f32 x, f32 y) {
        const f32 radius = std::hypot(x - 4, y - 4);
        return radius < 2.7f ? middle : Colour{0.02f, 0.02f, 0.03f, radius < 3.6f ? 0.9f : 0};
    });
}

}  // namespace

void drawHudSigns(const std::string& made) {
    const auto write = [&](const std::string& name, const Picture& picture) {
        writeTexture(made + "/HUD/Textures/" + name + ".mip", picture, Levels::One);
    };
    const std::map<std::string, Table> tables = readTables("tables/signs.txt");
    for (const Row& row : tables.at("arrows"))
        write(row["name"], drawArrowSign(row["line"]));
    for (const Row& row : tables.at("flags"))
        write(row["name"], drawMarshalFlag(row["colour"]));
    for (const Row& row : tables.at("lamps"))
        write(row["name"], drawLitLamp(parseColour(row["colour"])));
    write("GearGrey", drawDot({0.24f, 0.26f, 0.30f}));
    write("MapIndicator", drawDot(signWhite));

    const Lettering pit(readGlyphs(), "PIT", 2.6f);
    write("PitRequest", drawRoundSign([&](f32 x, f32 y) {
              return std::hypot(x - 32, y - 32) < 26 && !coversCentred(pit, 16, x - 32, y - 32);
          }));
}

bool hud(char** arguments) {
    drawHudSigns(arguments[0]);
    drawCaptionAtlas(arguments[0]);
    drawMarks(arguments[0]);
    return true;
}

}  // namespace corvanta::samplegen
