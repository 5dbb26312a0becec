#include "platform/numbers.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

constexpr f32 infinity = std::numeric_limits<f32>::infinity();
constexpr f32 notANumber = std::numeric_limits<f32>::quiet_NaN();

struct Vector {
    f32 x, y, z, w;
};

}  // namespace

TEST(Numbers, DivisionNeverLeavesTheRange) {
    const struct {
        f32 a, b, result;
    } cases[] = {
        {6, 3, 2},
        {0, 0, 0},
        {2, 0, largest},
        {-2, 0, -largest},
        {-2, -0.0f, -largest},
        {1e-45f, 0, largest},
        {1e30f, 1e-30f, largest},
        {-1e30f, 1e-30f, -largest},
        {notANumber, 1, 0},
        {notANumber, 0, 0},
    };
    for (const auto& row : cases)
        EXPECT_EQ(safeDivide(row.a, row.b), row.result) << row.a << " / " << row.b;
    EXPECT_EQ(safeReciprocalRoot(0), largest);
    EXPECT_EQ(safeReciprocalRoot(-4), 0.5f);
}

TEST(Numbers, NormalisedVectorsKeepTheirDirection) {
    const struct {
        Vector v, unit;
    } cases[] = {
        {{3, 0, -4, 9}, {0.6f, 0, -0.8f, 9}}, {{3e-40f, 0, 4e-40f, 1}, {0.6f, 0, 0.8f, 1}},
        {{-3e38f, 0, 0, 0}, {-1, 0, 0, 0}},   {{0, 3e30f, 4e30f, 2}, {0, 0.6f, 0.8f, 2}},
        {{0, 0, 0, 5}, {0, 0, 0, 5}},         {{1, notANumber, 0, 5}, {0, 0, 0, 5}},
    };
    for (const auto& row : cases) {
        const Vector unit = safeNormalise(row.v);
        EXPECT_NEAR(unit.x, row.unit.x, 1e-5) << row.v.x << " " << row.v.y << " " << row.v.z;
        EXPECT_NEAR(unit.y, row.unit.y, 1e-5) << row.v.x << " " << row.v.y << " " << row.v.z;
        EXPECT_NEAR(unit.z, row.unit.z, 1e-5) << row.v.x << " " << row.v.y << " " << row.v.z;
        EXPECT_EQ(unit.w, row.unit.w);
    }
}

TEST(Numbers, ConversionsSaturate) {
    const struct {
        f32 x;
        i32 integer;
        u32 positive;
    } cases[] = {
        {-1.9f, -1, 0},
        {1.9f, 1, 1},
        {2147483520.0f, 2147483520, 2147483520},
        {2147483648.0f, INT32_MAX, 2147483648},
        {4294967296.0f, INT32_MAX, UINT32_MAX},
        {-2147483648.0f, INT32_MIN, 0},
        {infinity, INT32_MAX, UINT32_MAX},
        {-infinity, INT32_MIN, 0},
        {notANumber, 0, 0},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(truncToInt(row.x), row.integer) << row.x;
        EXPECT_EQ(truncToUnsigned(row.x), row.positive) << row.x;
    }
    EXPECT_EQ(truncToInt(-4.5e15), -4'500'000'000'000'000);
    EXPECT_EQ(truncToInt(9.3e18), INT64_MAX);
    EXPECT_EQ(truncToInt(-9.3e18), INT64_MIN);
    EXPECT_EQ(toFixed4(-2.53f), -40);
}

TEST(Numbers, RandomSequenceIsTheCLibrarys) {
    EXPECT_EQ(nextRandom(), 1103527590);
    EXPECT_EQ(nextRandom(), 377401575);
    EXPECT_EQ(nextRandom(), 662824084);
    seedRandom(1);
    EXPECT_EQ(nextRandom(), 1103527590);
}
