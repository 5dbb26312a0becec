#pragma once

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "core/maths/vector.h"
#include "platform/numbers.h"

// Drivers think in two dimensions, without heights. A "distance" is along the line, in points of one metre.
// An "offset" is across it, in metres and positive to the right, and a "gap" is a free lane between cars.
namespace corvanta {

// A bool in a saved state, where any four bytes must be valid.
using SavedFlag = u32;

// A position or direction on the map. In a frame, x is to the right and z ahead.
struct MapVector {
    static MapVector Of(v4f v) { return {v.x, v.z}; }

    MapVector operator+(MapVector b) const { return {x + b.x, z + b.z}; }
    MapVector operator-(MapVector b) const { return {x - b.x, z - b.z}; }
    MapVector operator*(f32 factor) const { return {x * factor, z * factor}; }
    f32 Dot(MapVector b) const { return x * b.x + z * b.z; }
    f32 Cross(MapVector b) const { return z * b.x - x * b.z; }  // above 0 when b points further right
    f32 Length() const { return std::sqrt(Dot(*this)); }
    MapVector WithLength(f32 wanted) const {  // a vector without length stays 0
        constexpr f32 shortest = 1e-9f;
        const f32 length = Length();
        return length > shortest ? *this * (wanted / length) : MapVector{};
    }

    // A direction of length 1 also serves as a frame that looks along it.
    MapVector Right() const { return {z, -x}; }
    MapVector ToFrame(MapVector v) const { return {Cross(v), Dot(v)}; }
    MapVector FromFrame(MapVector v) const { return Right() * v.x + *this * v.z; }

    f32 x = 0, z = 0;
};

// A range of offsets.
struct LateralRange {
    f32 Clamp(f32 lateral) const { return std::min(std::max(lateral, negative), positive); }
    LateralRange WidenedBy(f32 margin) const { return {negative - margin, positive + margin}; }

    f32 negative = 0, positive = 0;  // its left and right ends
};

// Metres of road between two ranges; below 0 when they overlap.
inline f32 RoomBetween(LateralRange a, LateralRange b) {
    return std::max(a.negative - b.positive, b.negative - a.positive);
}

// An offset as a signed share of the width on its side.
inline f32 NormaliseBySign(LateralRange range, f32 lateral) {
    constexpr f32 narrowest = 0.000001f;
    return lateral >= 0 ? lateral / std::max(range.positive, narrowest)
                        : -lateral / std::min(range.negative, -narrowest);
}

// A value on a line and at its two edges.
struct LateralValues {
    f32 centre = 0, positive = 0, negative = 0;
};

inline f32 LateralLerp(LateralValues values, f32 share) {
    const f32 side = share >= 0 ? values.positive : values.negative;
    return values.centre - (values.centre - side) * std::min(std::abs(share), 1.0f);
}

// Moves half a point towards 0 and then truncates: 2.7 and 3.0 both become 2.
inline int RoundInward(f32 x) { return platform::truncToInt(x >= 0 ? x - 0.5f : x + 0.5f); }

// The distance in which a speed changes to another at a constant acceleration. If one of them is 0, or they
// have opposite signs, only their difference counts: it is the distance to stop from that speed.
inline f32 KinematicDistance(f32 from, f32 to, f32 acceleration) {
    if (from * to > 0)
        return (to * to - from * from) / (2 * acceleration);
    const f32 change = to - from;
    return (from < 0 ? change : -change) * change / (2 * acceleration);
}

// Of two corrections in the same direction the larger one counts; opposite ones are added.
inline f32 CombineCorrections(f32 a, f32 b) {
    if (a * b > 0)
        return a > 0 ? std::max(a, b) : std::min(a, b);
    return a + b;
}

inline f32 MoveTowards(f32 value, f32 target, f32 most) {
    return std::abs(target - value) <= most ? target : value + std::copysign(most, target - value);
}

// How many points of its line a car covers in that time, at most 200.
inline int PointsWithin(f32 seconds, f32 lineSpeed) {
    constexpr f32 farthest = 200;
    return platform::truncToInt(std::clamp(seconds * lineSpeed, 0.0f, farthest));
}

// Whether numbers from a file are small enough to calculate with.
inline bool AreSound(std::initializer_list<f32> numbers) {
    constexpr f32 beyondAnyRace = 1e13f;
    return std::ranges::all_of(numbers, [](f32 number) { return std::abs(number) < beyondAnyRace; });
}

}  // namespace corvanta
