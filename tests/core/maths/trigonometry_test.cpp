#include "core/maths/trigonometry.h"

#include <gtest/gtest.h>

#include <cmath>

namespace corvanta {
namespace {

template <class Function, class Exact>
f64 largestError(f32 from, f32 to, Function function, Exact exact) {
    f64 largest = 0;
    constexpr int samples = 100'000;
    for (int i = 0; i <= samples; ++i) {
        const f32 x = from + (to - from) * f32(i) / samples;
        largest = std::max(largest, std::abs(f64(function(x)) - exact(f64(x))));
    }
    return largest;
}

// Physics and cameras are tuned to these very curves: a better one would be as wrong as a worse one.
TEST(Trigonometry, KeepsItsKnownErrors) {
    const auto sine = [](f64 x) { return std::sin(x); };
    const auto cosine = [](f64 x) { return std::cos(x); };
    EXPECT_NEAR(largestError(-10, 10, sinf, sine), 4.2e-4, 0.1e-4);
    EXPECT_NEAR(largestError(-10, 10, cosf, cosine), 6.1e-5, 0.2e-5);
    EXPECT_EQ(cosf(0), 0.999981046f);
    EXPECT_LT(largestError(-1, 1, acosf, [](f64 x) { return std::acos(x); }), 1e-6);
}

TEST(Trigonometry, ReducesAnyAngle) {
    for (const f32 angle : {403.0f, -1000.0f, 20'000.0f})
        EXPECT_NEAR(sinf(angle), std::sin(f64(angle)), 3e-3) << angle;
    EXPECT_LE(std::abs(sinf(1e30f)), 1);
}

TEST(Trigonometry, FindsTheAngleInEveryQuadrant) {
    constexpr f32 tiny = 1e-42f;
    for (const f32 y : {-2.0f, -tiny, 0.0f, 1e-3f, 5.0f}) {
        for (const f32 x : {-3.0f, -tiny, 0.0f, tiny, 1.0f, 1e6f})
            EXPECT_NEAR(atan2f(y, x), std::atan2(f64(y), f64(x)), 1e-6) << y << ", " << x;
    }
}

TEST(Trigonometry, LimitsCosinesToTheirRange) {
    EXPECT_EQ(acosf(1.5f), acosf(1));
    EXPECT_EQ(acosf(-7), acosf(-1));
}

}  // namespace
}  // namespace corvanta
