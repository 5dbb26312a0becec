#include "ai/fuzzy/fuzzy_steering_controller.h"

#include <gtest/gtest.h>

#include "core/maths/trigonometry.h"

namespace corvanta {
namespace {

TEST(FuzzySteeringController, SteersByBearingAndByHalfOfWhatThePathDiffersFromIt) {
    constexpr f32 step = 0.022105f;
    const struct {
        const char* name;
        f32 path, bearing, steering;
    } cases[] = {
        {"straight on", 0, 0, 0},
        {"beside a parallel path", 0, 1.5f * step, 0.0375f},
        {"between two triangles", 2.5f * step, 2.5f * step, 0.15f},
        {"in the blend with the shoulder", 0.14f, 0.14f, 0.72f},
        {"on the shoulder", 0.2f, 0.2f, 0.8f},
        {"on both shoulders", 1, 0.5f, 1.2f},
        {"only the path turns", 4 * step, 0, 0.15f},
        {"angles round the back", 3, -3, -1.2f},
        {"an angle beyond half a turn", 2 * pi - 0.2f, 2 * pi - 0.2f, -0.8f},
    };
    FuzzySteeringController controller;
    for (const auto& [name, path, bearing, steering] : cases) {
        EXPECT_NEAR(controller.Steer(path, bearing), steering, 0.001f) << name;
        EXPECT_NEAR(controller.Steer(-path, -bearing), -steering, 0.001f) << name << ", mirrored";
    }
}

TEST(FuzzyEngine, TakesTheStrongestRuleOfASingletonAndGivesNothingWhereNoRuleHolds) {
    f32 input = 0, output = -1;
    FuzzyEngine engine;
    engine.AddOutput(output);
    const int low = engine.AddSingleton(10), high = engine.AddSingleton(20);
    engine.AddRule(input, {0, 1, 1, 2}, low);
    engine.AddRule(input, {0, 4, 4, 5}, low);
    engine.AddRule(input, {0, 2, 3, 3}, high);

    for (const auto& [x, expected] : {std::pair{1.0f, 40.0f / 3}, {2.5f, 26.25f / 1.625f}, {7.0f, 0.0f}}) {
        input = x;
        engine.Evaluate();
        EXPECT_FLOAT_EQ(output, expected) << x;
    }
}

}  // namespace
}  // namespace corvanta
