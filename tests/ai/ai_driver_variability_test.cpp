#include "ai/ai_driver_variability.h"

#include <gtest/gtest.h>

#include "database/driver.h"
#include "tests/support/measured_race.h"

namespace corvanta {
namespace {

TEST(AIDriverVariability, CreepsInUpToWhatDifficultyAndRatingsAllow) {
    const MeasuredRace race({.cars = 1});  // for its seed
    Driver poor = *g_Drivers.Find(race.Car(0).driverId);
    poor.confidence = poor.consistency = 50;
    const struct {
        const Driver* driver;
        int difficulty;
        f32 scale;
    } cases[] = {{nullptr, 2, 0.4f}, {nullptr, 9, 0.2f}, {&poor, 3, 0.7f}, {&poor, 0, 1}};
    for (const auto& [driver, difficulty, scale] : cases) {
        f32 largest = 0, leftmost = 0;
        for (int draw = 0; draw < 100; draw++) {
            AIDriverVariability variability(driver, difficulty, -1);
            variability.Step(0.02f);
            EXPECT_LE(variability[AIDriverVariability::BendSpeed], 0.00922f);
            for (int step = 0; step < 300; step++)
                variability.Step(0.02f);
            EXPECT_GE(variability[AIDriverVariability::BendSpeed], 0);
            largest = std::max(largest, variability[AIDriverVariability::BendSpeed]);
            leftmost = std::min(leftmost, variability[AIDriverVariability::Lateral]);
        }
        EXPECT_NEAR(largest / (scale * 2.3026f * 1.1774f), 0.95f, 0.051f) << difficulty;
        EXPECT_LT(leftmost, 0);
    }
}

}  // namespace
}  // namespace corvanta
