#include "sample/gen/movie/tunnel.h"

#include <algorithm>
#include <cmath>

#include "core/maths/easing.h"

namespace corvanta::samplegen::intro {
namespace {

constexpr f32 archSpacing = 14, roadHalfWidth = 3.3f;
constexpr v4f coldLamp{0.62f, 0.8f, 1, 0}, orangeLamp{1, 0.24f, 0.015f, 0};

// How much of the stretch of this width about x lies between two edges.
f32 bandShare(f32 x, f32 stretch, f32 from, f32 to) {
    return std::max(std::min(x + stretch / 2, to) - std::max(x - stretch / 2, from), 0.0f) / stretch;
}

// How much of the stretch of this width about x is covered by bands that begin with each period.
f32 stripeShare(f32 x, f32 stretch, f32 period, f32 band) {
    const auto sum = [=](f32 to) {
        const f32 whole = std::floor(to / period);
        return whole * band + std::min(to - whole * period, band);
    };
    return std::clamp((sum(x + stretch / 2) - sum(x - stretch / 2)) / stretch, 0.0f, 1.0f);
}

// 1 at an arch, 0 half way to the next.
f32 nearArch(f32 z) {
    const f32 turns = z / archSpacing, off = 2 * std::abs(turns - std::floor(turns) - 0.5f);
    return smoothStep(off);
}

// A random curve from -1 to 1, smooth between whole numbers.
f32 grain(f32 x) {
    const auto at = [](i32 place) {
        return f32((u32(place) * u32(place + 7919) * 2654435761u) >> 16) / 32768 - 1;
    };
    const f32 whole = std::floor(x), left = at(i32(whole));
    return left + (at(i32(whole) + 1) - left) * (x - whole);
}

}  // namespace

v4f Tunnel::inHaze(const v4f& light, f32 distance) {
    constexpr v4f haze{0.035f, 0.075f, 0.19f, 0};
    constexpr f32 halfWay = 95;
    const f32 clear = 1 / (1 + distance * distance / (halfWay * halfWay));
    return light * clear + haze * (1 - clear);
}

f32 Tunnel::lampShare(f32 z) const { return 0.9f + 0.2f * nearArch(z + travelled); }

v4f Tunnel::wallsAlong(const v4f& from, const v4f& way, f32 spread) const {
    const f32 a = way.x * way.x + way.y * way.y + 1e-7f, b = from.x * way.x + from.y * way.y;
    const f32 inside = std::max(radius * radius - from.x * from.x - from.y * from.y, 0.01f);
    const f32 distance = (std::sqrt(b * b + a * inside) - b) / a;
    const v4f place = from + way * distance;
    const f32 across = distance * spread + 0.02f, along = across / std::sqrt(a) + smear + 0.02f;
    const f32 z = place.z + travelled - 0.35f * place.y, up = place.y, aside = std::abs(place.x);

    const f32 glow = nearArch(z) * nearArch(z),
              joints = 1 - 0.5f * stripeShare(z + 1.7f, along, archSpacing / 4, 0.15f);
    const f32 ribs = 1 - 0.45f * stripeShare(up, across, 1.1f, 0.07f),
              low = 1 / (1 + 9 * (up - 0.8f) * (up - 0.8f));
    v4f light = (v4f{0.0035f, 0.007f, 0.02f, 0} + v4f{0.012f, 0.028f, 0.075f, 0} * glow +
                 orangeLamp * (0.035f * low)) *
                (joints * ribs);
    light +=
        coldLamp * (4 * stripeShare(z + 0.14f, along, archSpacing, 0.28f) * bandShare(up, across, 1.4f, 9));
    light += orangeLamp *
             (2.6f * bandShare(up, across, 0.75f, 0.85f) * stripeShare(z - 1, along, archSpacing / 2, 5.6f));
    light +=
        coldLamp * (2.2f * bandShare(aside, across, 3.6f, 3.8f) * stripeShare(z - 2, along, archSpacing, 10));
    return inHaze(light, distance);
}

v4f Tunnel::roadAt(const v4f& place, const v4f& way, f32 distance, f32 spread) const {
    const f32 pixel = distance * spread, stretched = pixel / -way.y;
    const f32 across = pixel + stretched * std::abs(way.x) + 0.004f,
              along = stretched * std::abs(way.z) + smear + 0.02f;
    const f32 z = place.z + travelled, aside = std::abs(place.x);

    // Asphalt at speed is all streaks.
    const f32 streaks = grain(place.x * 23 + 0.6f * grain(z * 0.21f)) * 0.16f / (1 + across * 40) +
                        grain(place.x * 3.1f + 0.3f * grain(z * 0.13f + 40)) * 0.14f / (1 + across * 5);
    v4f colour = v4f{0.036f, 0.05f, 0.085f, 0} * (1 + streaks);
    const auto paint = [&](const v4f& with, f32 share) { colour += (with - colour) * share; };
    constexpr v4f white{0.55f, 0.6f, 0.7f, 0}, red{0.5f, 0.012f, 0.025f, 0};
    paint(white, bandShare(aside, across, roadHalfWidth - 0.3f, roadHalfWidth - 0.18f));
    paint(red + (white - red) * stripeShare(z, along, 5.6f, 2.8f),
          bandShare(aside, across, roadHalfWidth, roadHalfWidth + 0.7f));
    paint(white, 0.6f * bandShare(aside, across, 1.7f, 1.8f) * stripeShare(z, along, 7, 2));

    const f32 pool =
        0.22f + 1.9f / (1 + (place.x * place.x + 0.3f * place.z * place.z) / 9);  // round the car
    return inHaze(colour * (pool * (0.7f + 0.45f * nearArch(z))), distance);
}

}  // namespace corvanta::samplegen::intro
