#include "sample/gen/scenery/paint/sky_dome.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "sample/gen/common/dice.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"
#include "sample/gen/scenery/paint/canvas.h"

namespace corvanta::samplegen::park {
namespace {

constexpr int heapSide = 256, heapsInRow = 20;
constexpr int billowSide = 32, billowsInRow = 4;
constexpr f32 farOut = 4096;  // added to places, so that they are positive

// Lengths are in heights of the clouds' base.
constexpr f32 billowWidth = 0.2f;
constexpr f32 earthBend = 0.07f;  // brings the layer down to the horizon at a finite distance
constexpr int raySteps = 26;

// Distance to the nearest of some random points, one in each cube of a grid that repeats.
std::vector<f32> cellularNoise() {
    Dice dice(170);
    std::vector<v4f> points(billowsInRow * billowsInRow * billowsInRow);
    for (v4f& point : points)
        point = {dice.between(0, 1), dice.between(0, 1), dice.between(0, 1)};
    std::vector<f32> distances;
    for (int i = 0; i < billowSide * billowSide * billowSide; i++) {
        const v4f place =
            v4f{f32(i % billowSide), f32(i / billowSide % billowSide), f32(i / billowSide / billowSide)} *
            (f32(billowsInRow) / billowSide);
        f32 least = 1;
        for (int k = 0; k < 27; k++) {
            const int x = int(place.x) + k % 3 - 1, y = int(place.y) + k / 3 % 3 - 1,
                      z = int(place.z) + k / 9 - 1;
            const auto wrapped = [](int cube) { return (cube + billowsInRow) % billowsInRow; };
            const v4f point =
                points[size_t((wrapped(z) * billowsInRow + wrapped(y)) * billowsInRow + wrapped(x))];
            least = std::min(least, length(v4f{f32(x), f32(y), f32(z)} + point - place));
        }
        distances.push_back(least);
    }
    return distances;
}

// Interpolates between the four nearest values of a square that repeats.
f32 sampleSquare(const f32* values, int side, f32 x, f32 y) {
    const int left = int(x), low = int(y), mask = side - 1;
    const auto row = [&](int index) {
        const f32* const line = values + (index & mask) * side;
        return line[left & mask] + (line[(left + 1) & mask] - line[left & mask]) * (x - f32(left));
    };
    const f32 below = row(low);
    return below + (row(low + 1) - below) * (y - f32(low));
}

// How deep a place lies inside a cloud; not above 0 outside. Heaps have flat bases and narrow towards their
// tops.
f32 cloudAt(const SkyLook& look, const CloudField& clouds, v4f place, bool withBillows) {
    const f32 up = (place.y - 1) / look.depth;
    const f32 body = clouds.heap(place.x / look.size + look.place, place.z / look.size + 3 * look.place) -
                     (1 - look.cover) - up * up * (look.cover + 0.05f) - 0.1f * std::max(0.0f, 1 - up * 9);
    constexpr f32 bulge = 0.07f, cleft = 0.2f, finer = 2.7f, ofFiner = 0.35f;
    if (!withBillows || body <= -bulge)
        return body;
    const v4f at = place * (1 / (billowWidth * look.size));
    return body + bulge - cleft * (clouds.billow(at) + ofFiner * (clouds.billow(at * finer) - 0.5f));
}

Colour glowing(Colour colour, Colour glow, f32 share) {
    return {colour.r + glow.r * share, colour.g + glow.g * share, colour.b + glow.b * share};
}

Colour clearSky(const SkyLook& look, const CloudField& clouds, v4f direction) {
    const f32 height = std::pow(direction.y, 0.55f * std::pow(look.haze, 0.35f));
    const Colour colour = ramp(std::array{look.horizon, look.middle, look.zenith}, height * 1.1f);
    const v4f high = direction * (1 / (direction.y + 0.2f));
    const f32 wisps = clouds.heap(high.x * 0.5f + high.z * 0.3f + 7 * look.place, high.z * 2 - high.x * 0.6f);
    return mix(colour, look.lit,
               look.veil * 0.6f * smoothStep(0.4f, 1.1f, wisps) * smoothStep(0, 0.2f, direction.y));
}

}  // namespace

CloudField::CloudField() : heaps(heapSide * heapSide), billows(cellularNoise()) {
    std::vector<std::pair<f32, size_t>> ranked;
    for (size_t i = 0; i < heaps.size(); i++) {
        const f32 x = f32(i % heapSide) / heapSide, y = f32(i / heapSide) / heapSide;
        ranked.emplace_back(noise(x, y, heapsInRow, 4, 171) + 0.5f * noise(x, y, 6, 2, 179), i);
    }
    std::ranges::sort(ranked);
    for (size_t rank = 0; rank < ranked.size(); rank++)
        heaps[ranked[rank].second] = f32(rank) / f32(ranked.size());
}

f32 CloudField::heap(f32 x, f32 z) const {
    constexpr f32 scale = f32(heapSide) / heapsInRow;
    return sampleSquare(heaps.data(), heapSide, x * scale + farOut, z * scale + farOut);
}

f32 CloudField::billow(v4f place) const {
    const v4f at = place * (f32(billowSide) / billowsInRow) + v4f{farOut, farOut, farOut};
    const auto layer = [&](int y) {
        return sampleSquare(&billows[size_t(y % billowSide) * billowSide * billowSide], billowSide, at.x,
                            at.z);
    };
    return std::lerp(layer(int(at.y)), layer(int(at.y) + 1), at.y - f32(int(at.y)));
}

Colour skyColour(const SkyLook& look, const CloudField& clouds, v4f direction) {
    const f32 nearSun = std::max(0.0f, dot(direction, look.towardsSun));
    const f32 glow = 0.22f * std::pow(nearSun, 4.0f) + 0.42f * std::pow(nearSun, 70.0f);
    const Colour air = glowing(clearSky(look, clouds, direction), look.glow,
                               glow + 2 * smoothStep(0.9985f, 0.9997f, nearSun));
    const Colour lit = glowing(look.lit, look.glow, glow / 2);

    const v4f ray = v4f{direction.x, direction.y + earthBend, direction.z} * (1 / (direction.y + earthBend));
    const f32 stepLength = length(ray) * look.depth / raySteps;
    Colour sum{0, 0, 0};
    f32 clear = 1;
    for (int step = 0; step < raySteps && clear > 0.02f; step++) {
        const f32 up = (f32(step) + 0.5f) / raySteps;
        const v4f place = ray * (1 + up * look.depth);
        const f32 inside = cloudAt(look, clouds, place, true);
        if (inside <= 0)
            continue;
        const f32 towardsSun = std::max(0.0f, cloudAt(look, clouds, place + look.towardsSun * 0.07f, true)) +
                               std::max(0.0f, cloudAt(look, clouds, place + look.towardsSun * 0.25f, false));
        const f32 light = (0.85f + 0.3f * up) / (1 + 4.5f * towardsSun) + 0.3f * up;
        const f32 share = clear * (1 - 1 / (1 + stepLength * inside * 130));
        const f32 distant = smoothStep(1, 15 / look.haze, lengthXZ(place));
        sum = glowing(sum,
                      mix(mix(look.shaded, lit, std::min(light, 1.0f)),
                          glowing(look.horizon, look.glow, glow), distant),
                      share);
        clear -= share;
    }
    return glowing(sum, air, clear);
}

}  // namespace corvanta::samplegen::park
