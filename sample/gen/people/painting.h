#pragma once

#include <cmath>
#include <initializer_list>

#include "sample/gen/common/shaping.h"
#include "sample/gen/image/picture.h"

// What the painters of clothes, helmets and faces share.
namespace corvanta::samplegen::people {

constexpr int skinTexels = 128;  // along each side of a picture

// 1 in the middle, and a third at a distance of 1.
inline f32 bell(f32 x, f32 y = 0) { return std::exp(-x * x - y * y); }
inline bool within(f32 x, f32 low, f32 high) { return x >= low && x <= high; }

// Straight lines through points whose x rises; beyond its ends it is level.
struct Knot {
    f32 x, y;
};
template <class Knots = std::initializer_list<Knot>>
f32 along(const Knots& knots, f32 x, f32 Knot::*from = &Knot::x, f32 Knot::*to = &Knot::y) {
    const Knot* knot = std::begin(knots);
    while (knot + 2 < std::end(knots) && knot[1].*from < x)
        knot++;
    return std::lerp(knot[0].*to, knot[1].*to,
                     std::clamp((x - knot[0].*from) / (knot[1].*from - knot[0].*from), 0.0f, 1.0f));
}
// The x that belongs to a y, where y rises too.
template <class Knots>
f32 backAlong(const Knots& knots, f32 y) {
    return along(knots, y, &Knot::y, &Knot::x);
}

// How light a hand is: round it from the palm over the thumb's side, and from the wrist to the fingertips.
inline f32 lightOnHand(f32 round, f32 down) {
    const f32 betweenFingers =
        bell(std::sin((round - 0.5f) * pi * 10) * 2.2f) * smoothStep(0.45f, 0.65f, down);
    return 1 - 0.3f * betweenFingers - 0.12f * bell(std::min(round, 1 - round) * 5);
}

}  // namespace corvanta::samplegen::people
