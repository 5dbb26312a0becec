#include "sample/gen/cockpit/cockpit.h"
#include "sample/gen/common/files.h"
#include "sample/gen/people/painting.h"
#include "sample/gen/people/props.h"
#include "sample/gen/people/skin_files.h"

namespace corvanta::samplegen::people {

namespace {

// Metres on the wheel's bone, as the driver sees them.
constexpr f32 faceWidth = 0.256f, faceHeight = 0.17f, faceZ = -0.012f;
constexpr Point faceOutline[] = {{0, 0.081f},      {0.05f, 0.08f},    {0.095f, 0.074f}, {0.118f, 0.06f},
                                 {0.118f, 0.044f}, {0.094f, 0.038f},  {0.083f, 0.01f},  {0.083f, -0.03f},
                                 {0.11f, -0.046f}, {0.108f, -0.062f}, {0.06f, -0.078f}, {0, -0.082f}};

struct WheelButton {
    Point at;
    const char *colour, *label;
};
constexpr WheelButton wheelButtons[] = {
    {{-0.08f, 0.058f}, "20D050", "N"},     {{0.08f, 0.058f}, "FF3020", "PIT"},
    {{-0.068f, 0.026f}, "FFD820", "RAD"},  {{0.068f, 0.026f}, "3080FF", "OK"},
    {{-0.066f, -0.006f}, "F0F0F0", "OIL"}, {{0.066f, -0.006f}, "FF8A20", "BOX"}};
constexpr WheelButton wheelDials[] = {{{-0.042f, -0.04f}, "FFC820", "MIX"},
                                      {{0, -0.036f}, "F03030", "TC"},
                                      {{0.042f, -0.04f}, "30B8F0", "DIF"}};

class FacePainter {
public:
    explicit FacePainter(const Glyphs& glyphs) {
        for (const WheelButton& button : wheelButtons)
            labels.push_back({{button.at.x, button.at.y - 0.016f}, Lettering(glyphs, button.label, 2)});
        for (const WheelButton& dial : wheelDials)
            labels.push_back({{dial.at.x, dial.at.y - 0.027f}, Lettering(glyphs, dial.label, 2)});
    }

    Colour operator()(f32 s, f32 t) const {
        constexpr f32 letterUnit = 0.00055f, tow = 0.0036f;
        constexpr Colour white{0.95f, 0.95f, 0.95f};
        const f32 x = (s - 0.5f) * faceWidth, y = (0.5f - t) * faceHeight;
        const f32 outsideScreen = std::max(std::abs(x) - 0.052f, std::abs(y - 0.036f) - 0.038f);
        const f32 outsideGear = std::max(std::abs(x - 0.0355f) - 0.0135f, std::abs(y - 0.038f) - 0.0185f);
        if (within(outsideScreen, 0, 0.002f) || within(outsideGear, 0, 0.0016f))
            return white;
        if (outsideScreen < 0)
            return {};
        for (const auto& [at, text] : labels)
            if (text.covers((x - at.x) / letterUnit + text.width() / 2, (y - at.y) / letterUnit))
                return white;
        for (const WheelButton& dial : wheelDials)
            if (within(std::hypot(x - dial.at.x, y - dial.at.y), 0.0145f, 0.0185f) &&
                std::sin(12 * std::atan2(x - dial.at.x, y - dial.at.y)) > 0)
                return white;
        const bool isWarp = (int(std::floor(x / tow)) + int(std::floor(y / tow))) & 2;  // a twill
        return shade({0.32f, 0.33f, 0.38f}, (isWarp ? 0.9f : 0.62f) * (1.15f - 0.5f * t));
    }

private:
    std::vector<std::pair<Point, Lettering>> labels;
};

// A plate with a bevel, and a back. It is a skin, since only skins can be brightened enough.
Surface wheelPlate(const Rig& rig) {
    const int bone = rig.find("Wheel");
    const auto ring = [](f32 scale, f32 z) {
        Ring row;
        for (const Point& p : faceOutline)
            row.push_back({{p.x * scale, p.y * scale, z, 1}});
        return row;
    };
    Surface half;
    half.loft(std::array{ring(0, 0.016f), ring(1, 0.012f), ring(1.02f, faceZ + 0.005f), ring(0.98f, faceZ),
                         ring(0.9f, faceZ), ring(0, faceZ)});
    Surface plate = half.mirrored();
    plate.add(half);
    smoothNormals(plate);
    plate.change([bone](SkinVertex& v) {
        v.weights = Weights::Of(bone);
        v.s = 0.5f + v.position.x / faceWidth;
        v.t = 0.5f - v.position.y / faceHeight;
    });
    plate.move(rig.bones[size_t(bone)].rest);
    plate.brighten({0, 1.2f, 0}, 1.8f);
    plate.finish = {"wheelface"};
    return plate;
}

Surface wheelFittings() {
    constexpr Colour suede{0.36f, 0.36f, 0.39f}, alloy{0.75f, 0.77f, 0.8f};
    const f32 x = rightGrip.x;
    Surface fittings = tube({{{x - 0.03f, -0.07f, 0}, 0, 0},
                             {{x - 0.016f, -0.062f, 0}, 0.013f, 0.016f},
                             {{x - 0.003f, -0.035f, 0}, 0.015f, 0.019f},
                             {{x, 0.01f, 0}, 0.015f, 0.019f},
                             {{x - 0.003f, 0.048f, 0}, 0.015f, 0.019f},
                             {{x - 0.013f, 0.068f, 0}, 0.013f, 0.017f},
                             {{x - 0.028f, 0.076f, 0}, 0, 0}},
                            {0, 0, -1, 0}, 8);
    fittings.change([suede](SkinVertex& v) { v.colour = suede; });
    fittings.add(box({0.016f, 0.04f, 0.002f}, alloy, placed({0.082f, 0.005f, 0.03f})));  // a gear paddle
    fittings.add(fittings.mirrored());
    fittings.add(rod({0, 0, 0.01f}, {0, 0, 0.16f}, 0.02f, suede));

    const auto knob = [&fittings](const WheelButton& what, f32 radius, f32 height) {
        const Colour colour = parseColour(what.colour);
        const Matrix place = placed({what.at.x, what.at.y, faceZ}, turned(-90, 0));
        fittings.add(lathe({{radius + 0.002f, 0, {0.05f, 0.05f, 0.05f}},
                            {radius, 0.002f, colour},
                            {radius * 0.85f, height, colour},
                            {0, height * 1.15f}},
                           10, place));
    };
    for (const WheelButton& button : wheelButtons)
        knob(button, 0.007f, 0.005f);
    for (const WheelButton& dial : wheelDials) {
        knob(dial, 0.011f, 0.008f);
        fittings.add(box({0.002f, 0.01f, 0.004f}, alloy,
                         placed({dial.at.x, dial.at.y, faceZ - 0.011f}, turned(0, 0, dial.at.x * 900))));
    }
    fittings.brighten({0, 1.2f, 0});
    fittings.finish = {plainTexture};
    return fittings;
}

// Each window shows a field of the game's picture, whose grid has 64 units.
Surface wheelScreen() {
    constexpr struct {
        Point centre, size, gridCorner, gridSize;
    } windows[] = {
        {{-0.0195f, 0.037f}, {0.06f, 0.031f}, {2, 2}, {60, 24}},       // speed
        {{0.0355f, 0.038f}, {0.021f, 0.033f}, {20, 30}, {10, 14}},     // gear
        {{-0.026f, 0.008f}, {0.044f, 0.007f}, {1, 32}, {18, 10}},      // fuel
        {{0.03f, 0.008f}, {0.036f, 0.015f}, {33, 30}, {30, 14}},       // engine speed
        {{0, 0.065f}, {0.05f, 0.0135f}, {0, 56.5f}, {24, 7}},          // shift lights
        {{-0.042f, 0.065f}, {0.011f, 0.009f}, {0.5f, 48.5f}, {7, 7}},  // the spare light
        {{0.042f, 0.065f}, {0.011f, 0.009f}, {8.5f, 48.5f}, {7, 7}},   // warning
    };
    Surface screen{{"SWDisplay"}};
    for (const auto& window : windows) {
        Surface part = panel(window.size.x, window.size.y, {},
                             placed({window.centre.x, window.centre.y, faceZ - 0.001f}, turned(0, 180)));
        part.change([&window](SkinVertex& v) {
            v.s = (window.gridCorner.x + v.s * window.gridSize.x) / 64;
            v.t = (window.gridCorner.y + v.t * window.gridSize.y) / 64;
        });
        screen.add(part);
    }
    return screen;
}

// Seven segments in a cell of 12 x 16 texels.
bool isInSegmentDigit(int digit, f32 x, f32 y) {
    constexpr struct {
        f32 left, top, right, bottom;
        std::string_view digits;
    } segments[] = {{2, 1, 11, 3, "02356789"},  {2, 7, 11, 9, "2345689"},  {2, 13, 11, 15, "0235689"},
                    {2, 1, 4, 9, "045689"},     {9, 1, 11, 9, "01234789"}, {2, 7, 4, 15, "0268"},
                    {9, 7, 11, 15, "013456789"}};
    return std::ranges::any_of(segments, [=](const auto& bar) {
        return within(x, bar.left, bar.right) && within(y, bar.top, bar.bottom) &&
               bar.digits.find(char('0' + digit)) != bar.digits.npos;
    });
}

}  // namespace

void writeWheel(const std::string& folder, const std::string& textureFolder, const Glyphs& glyphs) {
    const Rig rig = driverRig();
    const auto write = [&](const char* file, const Surface& surface) {
        writeFile(folder + file, shapeFile(rig, {{}, {{"Wheel", surface}}}));
    };
    writeFile(folder + "CarbonFibre.skin", shapeFile(rig, {{wheelPlate(rig)}, {}}));
    write("Mat.skin", wheelFittings());
    write("Display.skin", wheelScreen());
    writeTexture(textureFolder + "wheelface.mip", drawPicture(256, 128, FacePainter(glyphs)), Levels::One);
    writePlainTexture(textureFolder);
    writeTexture(textureFolder + "SWDisplay.mip", Picture(16, 16), Levels::One);
}

// Two rows of five digits, and a light in the lower left corner.
Picture paintDisplaySheet() {
    constexpr int side = 64;
    return drawPicture(side, side, [](f32 s, f32 t) {
        const f32 x = s * side, y = t * side;
        const bool isDigit =
            x < 60 && y < 32 &&
            isInSegmentDigit(int(y / 16) * 5 + int(x / 12), std::fmod(x, 12.0f), std::fmod(y, 16.0f));
        const f32 light = isDigit ? 1 : smoothStep(3.4f, 2.4f, std::hypot(x - 4, y - 60));
        return Colour{light, light, light};
    });
}

}  // namespace corvanta::samplegen::people
