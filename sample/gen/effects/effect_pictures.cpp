#include "sample/gen/effects/effect_pictures.h"

#include <cmath>
#include <map>
#include <vector>

#include "core/maths/trigonometry.h"
#include "sample/gen/common/dice.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/image/materials.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen {

namespace {

constexpr int particleSide = 64;  // texels

// 0 in the middle of a picture, 1 in the middle of its edges.
f32 radiusAt(f32 x, f32 y) { return 2 * std::hypot(x - 0.5f, y - 0.5f); }

Picture drawPuff() {
    return drawPicture(particleSide, particleSide, [](f32 x, f32 y) {
        const f32 radius = radiusAt(x, y), billows = noise(x, y, 4, 3, 71);
        const f32 body = smoothStep(0.95f, 0.1f, radius + 0.7f * (0.5f - billows));
        return grey(0.86f + 0.14f * noise(x, y, 5, 2, 72),
                    body * (0.55f + 0.6f * billows) * smoothStep(0.97f, 0.7f, radius));
    });
}

Picture drawMist() {
    return drawPicture(particleSide, particleSide, [](f32 x, f32 y) {
        return grey(1, smoothStep(0.97f, 0.05f, radiusAt(x, y)) * (0.55f + 0.7f * noise(x, y, 3, 3, 73)));
    });
}

Picture drawSpray() {
    return drawPicture(particleSide, particleSide, [](f32 x, f32 y) {
        const f32 droplets = smoothStep(0.5f, 0.8f, noise(x, y, 22, 1, 74));
        return grey(1, smoothStep(0.97f, 0.1f, radiusAt(x, y)) *
                           (0.25f + 0.55f * noise(x, y, 5, 2, 75) + 0.3f * droplets));
    });
}

Picture drawFlame() {
    return drawPicture(particleSide, particleSide, [](f32 x, f32 y) {
        const f32 radius = radiusAt(x, y),
                  heat = smoothStep(0.9f, 0.1f, radius + 0.8f * (0.5f - noise(x, y, 5, 2, 76)));
        return withAlpha(mix(parseColour("FF7A28"), parseColour("FFF6DC"), heat * heat),
                         heat * smoothStep(0.97f, 0.7f, radius));
    });
}

// Small ellipses that fly together.
struct Bits {
    int count;
    f32 length, width;  // halves, as shares of the picture
    std::vector<std::string> colours;
};

Picture drawBits(const Bits& bits, u32 seed) {
    struct Bit {
        f32 x, y, angle, size;
        Colour colour;
    };
    Dice dice(seed);
    std::vector<Bit> all;
    for (int i = 0; i < bits.count; i++) {
        const f32 round = f32(i) * 2.4f + dice.around(0.5f),
                  out = (0.46f - bits.length) * std::sqrt((f32(i) + 0.5f) / f32(bits.count));
        all.push_back({0.5f + out * std::cos(round), 0.5f + out * std::sin(round), dice.between(0, pi),
                       dice.between(0.45f, 1), parseColour(dice.oneOf(bits.colours))});
    }
    const Colour around = withAlpha(parseColour(bits.colours[0]), 0);
    return drawPicture(particleSide, particleSide, [&](f32 x, f32 y) {
        for (const Bit& bit : all) {
            const f32 cosine = std::cos(bit.angle), sine = std::sin(bit.angle);
            const f32 along = ((x - bit.x) * cosine + (y - bit.y) * sine) / (bits.length * bit.size);
            const f32 across = ((y - bit.y) * cosine - (x - bit.x) * sine) / (bits.width * bit.size);
            if (std::hypot(along, across) < 1)
                return shade(bit.colour, 0.85f + 0.15f * across);
        }
        return around;
    });
}

Picture drawStones() { return drawBits({9, 0.04f, 0.03f, {"D0C8BC", "FFFFFF", "8C8478"}}, 77); }
Picture drawBlades() { return drawBits({11, 0.085f, 0.022f, {"6FA63A", "8CC04A", "4F8A2C", "5A4228"}}, 78); }

// `across` and `along` go from 0 to 1. The ribbon is 0.6 m wide, a tyre a little more than half of that.
Colour skidMarkAt(int kind, f32 across, f32 along) {
    const f32 out = std::abs(across - 0.5f), grain = noise(across, 0, 14, 2, 80 + u32(kind));
    const f32 patches = noise(across, along, 5, 2, 85) * smoothStep(0, 0.3f, std::min(along, 1 - along));
    const f32 tyre = smoothStep(0.35f, 0.24f, out),
              ragged = smoothStep(0.4f, 0.22f, out + 0.12f * (patches - 0.3f));
    switch (kind) {
        case 0:
            return {0.015f, 0.015f, 0.02f, std::min(tyre * (0.85f + 0.25f * grain), 1.0f)};
        case 1:
            return withAlpha(parseColour("6E5C40"), ragged);
        case 2:
            return withAlpha(shade(parseColour("4A2A0E"), 0.7f + 0.6f * grain), ragged);
        default:
            return withAlpha(parseColour("C8CED6"), smoothStep(0.4f, 0.15f, out) * (0.35f + 0.45f * grain));
    }
}

}  // namespace

Picture drawParticle(const std::string& name) {
    static const std::map<std::string, Picture (*)()> painters{
        {"puff", drawPuff},   {"mist", drawMist},     {"spray", drawSpray},
        {"flame", drawFlame}, {"stones", drawStones}, {"blades", drawBlades}};
    return painters.at(name)();
}

Picture drawSkidMarks() {
    return drawPicture(128, 128, [](f32 x, f32 y) {
        const int column = x >= 0.5f, row = y >= 0.5f;
        return skidMarkAt(2 * row + column, 2 * x - f32(column), 2 * y - f32(row));
    });
}

// More than opaque: discs get no more than half as hot as the full glow asks for.
Picture drawBrakeGlow() {
    constexpr f32 strength = 1.9f;
    return drawPicture(64, 64, [](f32 x, f32 y) {
        const f32 radius = radiusAt(x, y), hottest = smoothStep(0.3f, 0, std::abs(radius - 0.7f));
        return withAlpha(mix(parseColour("FF2000"), parseColour("FF7A08"), hottest),
                         strength * smoothStep(0.98f, 0.88f, radius) * smoothStep(0.25f, 0.42f, radius));
    });
}

// A small star; its square is six metres wide.
Picture drawCameraFlash() {
    return drawPicture(64, 64, [](f32 x, f32 y) {
        const f32 radius = radiusAt(x, y), offAxis = 2 * std::min(std::abs(x - 0.5f), std::abs(y - 0.5f));
        const f32 rays = smoothStep(0.035f, 0, offAxis) * smoothStep(0.5f, 0.05f, radius);
        return Colour{
            0.94f, 0.97f, 1,
            std::min(smoothStep(0.14f, 0.05f, radius) + 0.45f * smoothStep(0.36f, 0, radius) + rays, 0.95f)};
    });
}

Picture drawVortex() {
    return drawPicture(32, 32, [](f32 x, f32 y) {
        const f32 core = 0.5f + 0.08f * std::sin(2 * pi * y);
        return grey(1, smoothStep(0.4f, 0.12f, std::abs(x - core)));
    });
}

// The map shows only the middle of the mirrored sky, so the mask brings its rim back.
Picture drawMapMask() {
    Picture mask = drawMirroredSky();
    for (int y = 0; y < mask.height; y++)
        for (int x = 0; x < mask.width; x++)
            mask.at(x, y).a =
                smoothStep(0.72f, 0.98f,
                           radiusAt((f32(x) + 0.5f) / f32(mask.width), (f32(y) + 0.5f) / f32(mask.height)));
    return mask;
}

Picture drawRainStreaks() {
    constexpr int side = 128, streaks = 64;
    Picture picture(side, side, grey(1, 0));
    Dice dice(90);
    for (int streak = 0; streak < streaks; streak++) {
        const int x = streak * side / streaks + dice.below(2), top = dice.below(side),
                  length = 16 + dice.below(34);
        const f32 strength = dice.between(0.35f, 1.3f);
        for (int i = 0; i < length; i++)
            picture.at(x, (top + i) % side).a =
                std::min(strength * std::sin(pi * f32(i) / f32(length)), 1.0f);
    }
    return picture;
}

Picture drawWarmAir(int cells, u32 seed) {
    return drawPicture(64, 64, [=](f32 x, f32 y) {
        const f32 ripples = noise(x, std::fmod(2 * y, 1.0f), cells, 2, seed);
        return grey(1, smoothStep(0.3f, 0.7f, ripples));
    });
}

}  // namespace corvanta::samplegen
