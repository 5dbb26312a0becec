#include "sample/gen/image/materials.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen {

Picture drawCarbon() {
    constexpr int threads = 16;
    const Colour base = parseColour("2B2C31");
    return drawPicture(32, 32, [&](f32 x, f32 y) {
        // Twill: each thread passes over two others, one place further in each row.
        const int column = int(x * threads), row = int(y * threads);
        const bool across = (column + row) % 4 < 2;
        const f32 place = across ? y * threads - f32(row) : x * threads - f32(column);
        return shade(base, (across ? 1.08f : 0.9f) * (0.92f + 0.12f * std::sin(place * pi)));
    });
}

Picture drawDark() {
    return drawPicture(32, 32, [](f32 x, f32 y) {
        return shade(parseColour("1A1A1D"), 0.85f + 0.3f * noise(x, y, 4, 3, 7));
    });
}

Picture drawMetal() {
    return drawPicture(32, 32, [](f32 x, f32 y) {
        return shade(parseColour("9A9DA3"), 0.8f + 0.4f * noise(x, y, 2, 3, 11));
    });
}

// Rows of small lamps behind a red glass.
Picture drawRainLight(bool lit) {
    constexpr f32 lamps = 4;
    const Colour glass = parseColour(lit ? "FF1E14" : "4E0A0E"),
                 lamp = parseColour(lit ? "FFB49A" : "8E161A");
    return drawPicture(32, 32, [&](f32 x, f32 y) {
        const f32 dx = x * lamps - std::floor(x * lamps) - 0.5f,
                  dy = y * lamps - std::floor(y * lamps) - 0.5f;
        return mix(glass, lamp, smoothStep(0.4f, 0.1f, std::hypot(dx, dy)));
    });
}

// Flanks, and whatever is seen at a flat angle, mirror the rim, so the light there is in streaks. Between the
// clouds the sky is nearly black: what is added there only makes the paint pale.
Picture drawMirroredSky() {
    const Colour zenith = parseColour("05070C"), horizon = parseColour("1C2026"),
                 cloud = parseColour("A2A5AA");
    return drawPicture(128, 128, [&](f32 x, f32 y) {
        const f32 dx = 2 * x - 1, dy = 2 * y - 1, radius = std::min(std::hypot(dx, dy), 1.0f);
        const f32 round = std::atan2(dy, dx) / (2 * pi) + 0.5f;
        const f32 heaps = smoothStep(0.55f, 0.75f, noise(x, y, 5, 3, 33)) * smoothStep(0.75f, 0.55f, radius);
        const f32 bank = radius - 0.1f * noise(round, 0, 5, 2, 31);
        const f32 streaks = smoothStep(0.66f, 0.76f, bank) * smoothStep(0.85f, 0.79f, bank) *
                            smoothStep(0.25f, 0.6f, noise(round, 0.5f, 9, 1, 32));
        return mix(mix(zenith, horizon, smoothStep(0.4f, 1, radius)), cloud,
                   std::max(0.75f * heaps, 0.8f * streaks));
    });
}

Picture drawShadow() {
    return drawPicture(64, 64, [](f32 x, f32 y) {
        const f32 radius = std::sqrt((x - 0.5f) * (x - 0.5f) + (y - 0.5f) * (y - 0.5f));
        return Colour{0, 0, 0, 0.55f * smoothStep(0.4f, 0.06f, radius)};
    });
}

Picture drawSquareShadow() {
    return drawPicture(64, 64, [](f32 x, f32 y) {
        const auto across = [](f32 place) { return smoothStep(0.49f, 0.17f, std::abs(place - 0.5f)); };
        return Colour{0, 0, 0.01f, 0.75f * across(x) * across(y)};
    });
}

// A dark core under the floor, within a wide and faint rim.
Picture drawChassisShadow() {
    return drawPicture(64, 64, [](f32 x, f32 y) {
        const f32 halfWidth =
            0.33f - 0.07f * smoothStep(0.36f, 0.2f, y) - 0.17f * smoothStep(0.62f, 0.86f, y);
        const f32 beside = std::abs(x - 0.5f) - halfWidth;
        const f32 ends = smoothStep(0.01f, 0.2f, y) * smoothStep(0.99f, 0.8f, y);
        const f32 darkness = 0.5f * smoothStep(0.11f, -0.02f, beside) + 0.4f * smoothStep(0.17f, 0, beside);
        return Colour{0, 0, 0.01f, darkness * ends};
    });
}

Picture drawLightOnWetRoad() {
    return drawPicture(64, 64, [](f32 x, f32 y) {
        return Colour{1, 0.16f, 0.1f, 0.6f * smoothStep(0.48f, 0, std::hypot(x - 0.5f, y - 0.5f))};
    });
}

}  // namespace corvanta::samplegen
