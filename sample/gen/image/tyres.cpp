#include "sample/gen/image/tyres.h"

#include <cmath>

#include "sample/gen/car/atlas.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen {
namespace {

const Colour wallRubber = parseColour("28282B"), treadRubber = parseColour("39393C");

constexpr struct {
    const char *name, *ink, *metal, *nut;
} tyreMakerLooks[] = {{"KOVO", "ECECE8", "B4B7BE", "C8A23C"}, {"LUMO", "F2C81E", "B89A56", "B02428"}};

constexpr f32 blurTurns[] = {0, 20.0f / 360, 60.0f / 360};  // over which a spinning wheel is averaged

f32 fromWhole(f32 x) { return std::abs(x - std::round(x)); }

// The mean over a part of a turn.
template <class ColourAt>
Colour smeared(f32 turns, int samples, const ColourAt& colourAt) {
    Colour mean = colourAt(-turns / 2);
    for (int i = 1; turns > 0 && i < samples; i++)
        mean = mix(mean, colourAt(turns * (f32(i) / f32(samples - 1) - 0.5f)), 1 / f32(i + 1));
    return mean;
}

// Four grooves go round a dry tyre. The others have arrows of channels, the wet one deeper and closer.
bool isGroove(int compound, f32 x, f32 y) {
    const f32 fromMiddle = std::abs(y - 0.5f);
    if (compound == 0)
        return fromMiddle < 0.4f && fromWhole(fromMiddle / 0.22f - 0.5f) < 0.11f;
    const bool wet = compound == 2;
    const f32 channel = x * (wet ? 16 : 12) + 5 * fromMiddle - 4 * fromMiddle * fromMiddle;
    if (fromMiddle > 0.06f && fromWhole(channel) < (wet ? 0.15f : 0.09f))
        return true;
    return wet ? fromMiddle < 0.3f && fromWhole(fromMiddle / 0.2f) < 0.13f
               : std::abs(fromMiddle - 0.09f) < 0.018f;
}

Colour patches(Colour dim, Colour bright, f32 amount, f32 grain) {
    Colour colour = mix(dim, bright, grain);
    colour.a = amount;
    return colour;
}

}  // namespace

Picture drawTread(int compound) {
    return drawPicture(128, 64, [&](f32 x, f32 y) {
        if (isGroove(compound, x, y))
            return shade(treadRubber, 0.36f);
        const f32 scuffs = 0.9f + 0.2f * noise(0, y, 16, 2, 5), grain = 0.95f + 0.1f * noise(x, y, 8, 3, 3);
        return shade(treadRubber,
                     scuffs * grain * (0.8f + 0.3f * smoothStep(0.5f, 0.25f, std::abs(y - 0.5f))));
    });
}

Picture drawSidewall(const Tyre& tyre, const Glyphs& glyphs) {
    constexpr f32 length = 0.785f, metresOfProfile = 0.5f;  // at the height of the writing
    constexpr f32 writingFrom = 0.045f, writingHeight = 0.125f;
    constexpr f32 ringFrom = 0.205f, ringTo = 0.228f;
    constexpr const char* compoundMarks[] = {nullptr, "2FB457", "2F7FE8"};
    const Lettering maker(glyphs, tyreMakerLooks[tyre.maker].name, 2.6f, 0.12f);
    const Colour ink = parseColour(tyreMakerLooks[tyre.maker].ink);
    const f32 scale = 10 / (writingHeight * metresOfProfile);

    const Picture sharp = drawPicture(128, 32, [&](f32 x, f32 y) {
        const f32 v = y * atlas::sidewallProfile;
        if ((v > ringFrom && v < ringTo) || maker.covers((x - 0.5f) * length * scale + maker.width() / 2,
                                                         (v - writingFrom) * metresOfProfile * scale))
            return ink;
        if (tyre.compound > 0 && fromWhole(x) < 0.2f && std::abs(v - 0.11f) < 0.035f)
            return parseColour(compoundMarks[tyre.compound]);
        return mix(wallRubber, treadRubber, 0.6f * smoothStep(0.24f, 0.3f, v));
    });
    Picture picture = sharp;
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++)
            picture.at(x, y) = smeared(blurTurns[tyre.blur], 43, [&](f32 turns) {
                return sharp.at(
                    (x + sharp.width + int(std::lround(turns * 2 * f32(sharp.width)))) % sharp.width, y);
            });
    return picture;
}

Picture drawRim(const Tyre& tyre) {
    constexpr int spokes = 7;
    constexpr f32 edge = 0.487f, ring = 0.42f, hub = 0.15f, nut = 0.075f;  // radii
    const Colour metal = parseColour(tyreMakerLooks[tyre.maker].metal),
                 nutColour = parseColour(tyreMakerLooks[tyre.maker].nut);
    return drawPicture(64, 64, [&](f32 x, f32 y) {
        const f32 dx = x - 0.5f, dy = y - 0.5f, radius = std::sqrt(dx * dx + dy * dy);
        if (radius < nut)
            return shade(nutColour, 0.7f + 0.4f * smoothStep(nut, 0, radius));
        if (radius < hub)
            return shade(metal, 0.72f + 0.25f * smoothStep(nut, hub, radius));
        if (radius > ring)
            return shade(metal, radius > edge - 0.02f ? 0.7f : 1.08f);

        const f32 angle = std::atan2(dy, dx) / (2 * pi);
        const f32 half =
            0.028f + 0.03f * smoothStep(0.25f, ring, radius) + 0.02f * smoothStep(0.24f, hub, radius);
        return smeared(blurTurns[tyre.blur], 12, [&](f32 turns) {
            const f32 beside =
                fromWhole((angle + turns) * spokes) * 2 * pi / spokes * radius;  // the spoke's middle
            Colour spoke = shade(metal, 1.02f - 0.3f * smoothStep(0, half, beside));
            spoke.a = beside < half ? 1 : 0;
            return spoke;
        });
    });
}

Picture drawTyreDirt() {
    return drawPicture(64, 64, [](f32 x, f32 y) {
        return patches(parseColour("5E5240"), parseColour("8A7A5C"),
                       0.3f + 0.45f * smoothStep(0.4f, 0.7f, noise(x, y, 8, 3, 21)), noise(x, y, 16, 2, 22));
    });
}

Picture drawTyreGrass() {
    return drawPicture(64, 64, [](f32 x, f32 y) {
        return patches(parseColour("2E4420"), parseColour("5C7C36"),
                       0.75f * smoothStep(0.4f, 0.62f, noise(x, 2 * y, 8, 3, 23)), noise(x, y, 16, 2, 24));
    });
}

Picture drawTyreBlisters() {
    return drawPicture(64, 64, [](f32 x, f32 y) {
        const f32 band = smoothStep(0.42f, 0.2f, std::abs(y - 0.5f));
        return patches(parseColour("101012"), parseColour("66666A"),
                       0.9f * band * smoothStep(0.42f, 0.6f, noise(x, y, 12, 2, 25)), noise(x, y, 24, 1, 26));
    });
}

}  // namespace corvanta::samplegen
