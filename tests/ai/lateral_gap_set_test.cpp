#include "ai/traffic/lateral_gap_set.h"

#include <gtest/gtest.h>

#include <vector>

namespace corvanta {
namespace {

TEST(LateralGapSet, LeadsPastObstacles) {
    using enum LateralGapSet::Code;
    const struct {
        const char* name;
        std::vector<LateralRange> obstacles;
        f32 car;
        LateralGapSet::Code previous, chosen;
        f32 target;
    } cases[] = {
        {"one on the line, a car to its left", {{-2, 2}}, -0.5f, NoGap, NegativeSide, -2},
        {"one on the line, a car to its right", {{-2, 2}}, 0.5f, NoGap, PositiveSide, 2},
        {"a car that is in a gap stays where it is", {{-2, 2}}, 4, NoGap, PositiveSide, 4},
        {"and keeps to the wide gap that it chose", {{-2, 2}}, 4, NegativeSide, NegativeSide, -2},
        {"a wide gap beats a nearer narrow one", {{-2, 5}}, 4, PositiveSide, NegativeSide, -2},
        {"a narrow gap is better than none", {{-7, 5}}, 0, NoGap, PositiveSide, 5},
        {"over the line and the right edge", {{-1, 7}}, 3, NoGap, NegativeSide, -1},
        {"one on the left closes all beyond it", {{-4, -1}}, -5, NoGap, PositiveSide, 0},
        {"one on the right closes all beyond it", {{1, 4}}, 5, NoGap, NegativeSide, 0},
        {"one beside the road", {{-9, -7}}, -3, FullWidth, FullWidth, -3},
        {"between two", {{-7, 1}, {4, 7}}, 0, NoGap, PositiveSide, 1},
        {"two that close the road", {{-7, 1}, {0.5f, 7}}, 3, PositiveSide, NoGap, 0},
        {"one that closes it", {{-6, 6}}, 3, PositiveSide, NoGap, 0},
    };
    for (const auto& [name, obstacles, car, previous, chosen, target] : cases) {
        LateralGapSet gaps;
        gaps.Init({-6, 6});
        for (const LateralRange obstacle : obstacles)
            gaps.Subtract(obstacle);
        gaps.Evaluate(car);
        EXPECT_EQ(gaps.ChooseGap(previous), chosen) << name;
        EXPECT_EQ(gaps.IsUsable(), chosen != NoGap) << name;
        EXPECT_EQ(gaps.GapTarget(chosen, car), target) << name;
    }
}

}  // namespace
}  // namespace corvanta
