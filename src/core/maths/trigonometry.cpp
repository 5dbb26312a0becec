#include "core/maths/trigonometry.h"

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"

namespace corvanta {

namespace {

// The same angle in -pi .. pi, in steps of 1 / 2^25 of a turn.
f32 reduce(f32 angle) {
    const u64 steps = u64(platform::truncToInt(f64(angle * 5340353.5f)));
    return f32(i32(u32(steps) << 7) >> 7) * 1.87253519e-07f;
}

// atan(r) for r >= 0.
f32 atanPositive(f32 r) { return atanPoly((r - 1) / (r + 1)); }

}  // namespace

f32 sinf(f32 angle) {
    const f32 a = reduce(angle), a2 = a * a;
    return a * (0.99898088f + a2 * (-0.165604889f + a2 * (0.00795507897f + a2 * -0.000145022568f)));
}

f32 cosf(f32 angle) {
    const f32 a = reduce(angle), a2 = a * a;
    return 0.999981046f +
           a2 * (-0.499793142f + a2 * (0.0414960198f + a2 * (-0.00133926561f + a2 * 1.87918286e-05f)));
}

f32 atanPoly(f32 t) {
    constexpr f32 coefficients[] = {-0.00405405788f, 0.0218612291f, -0.055909887f, 0.0964200422f,
                                    -0.139085338f,   0.199465364f,  -0.333298564f, 0.999999344f};
    f32 sum = 0;
    for (const f32 coefficient : coefficients)
        sum = sum * (t * t) + coefficient;
    return 0.785398185f + sum * t;
}

f32 atan2f(f32 y, f32 x) {
    if (x == 0)
        return y == 0 ? 0 : std::copysign(pi / 2, y);

    f32 angle = atanPositive(std::abs(platform::safeDivide(y, x)));
    if (x < 0)
        angle = pi - angle;
    return y < 0 ? -angle : angle;
}

f32 acosf(f32 x) {
    const f32 cosine = std::min(std::abs(x), 1.0f);
    const f32 sine = std::sqrt(1 - cosine * cosine);
    const f32 angle = atanPoly((sine - cosine) / (sine + cosine));
    return x < 0 ? pi - angle : angle;
}

}  // namespace corvanta
