#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/types.h"

// The console's arithmetic has neither infinity nor NaN, and the game's formulas rely on that. These
// functions are used wherever a divisor, a length or a converted value can leave its range.
namespace platform {

constexpr f32 largest = std::numeric_limits<f32>::max();

// Infinities become the largest numbers, NaN becomes 0.
inline f32 saturate(f32 x) { return std::isnan(x) ? 0 : std::clamp(x, -largest, largest); }

// A division by 0 gives the largest number with the sign of a; 0 / 0 is 0.
inline f32 safeDivide(f32 a, f32 b) {
    return saturate(b == 0 ? a * std::numeric_limits<f32>::infinity() : a / b);
}

// 1 / sqrt|x|
inline f32 safeReciprocalRoot(f32 x) { return saturate(1 / std::sqrt(std::fabs(x))); }

// Scales x, y and z to length 1, or to 0 when they have no direction; other members are kept.
template <class V>
V safeNormalise(const V& v) {
    // Scaled first: the squares of tiny and of huge parts would leave the range.
    const f32 scale = std::max({std::fabs(v.x), std::fabs(v.y), std::fabs(v.z)});
    const f32 x = v.x / scale, y = v.y / scale, z = v.z / scale;
    const f32 length = std::sqrt(x * x + y * y + z * z);
    V unit = v;
    const bool hasDirection = length > 0;  // false for NaN as well
    unit.x = hasDirection ? x / length : 0;
    unit.y = hasDirection ? y / length : 0;
    unit.z = hasDirection ? z / length : 0;
    return unit;
}

namespace detail {

// Rounds towards zero, limited to the range of I; NaN gives 0.
template <class I, class F>
I truncate(F x) {
    constexpr F end = F(I(1) << (std::numeric_limits<I>::digits - 1)) * 2;  // the first value above the range
    if (x >= end)
        return std::numeric_limits<I>::max();
    if (x <= F(std::numeric_limits<I>::min()))
        return std::numeric_limits<I>::min();
    return std::isnan(x) ? 0 : I(x);
}

}  // namespace detail

inline i32 truncToInt(f32 x) { return detail::truncate<i32>(x); }
inline i64 truncToInt(f64 x) { return detail::truncate<i64>(x); }
inline u32 truncToUnsigned(f32 x) { return detail::truncate<u32>(x); }
inline i32 toFixed4(f32 x) { return truncToInt(x * 16); }  // 4 fractional bits

// The C library's generator: one sequence for the whole program, used by the main thread only.
inline u32 randomState = 1;

inline void seedRandom(u32 seed) { randomState = seed; }

inline i32 nextRandom() {
    randomState = randomState * 1103515245 + 12345;
    return i32(randomState & 0x7FFFFFFF);
}

}  // namespace platform
