#include "world/seeded_draw.h"

#include <gtest/gtest.h>

#include <vector>

#include "platform/numbers.h"
#include "world/component_registry.h"

namespace corvanta {
namespace {

TEST(SeededDraw, RepeatsFromASavedSeedWhateverElseIsDrawn) {
    u32 seed = 2004;
    ComponentRegistry::instance().currentSeed = &seed;
    SeededDraw();
    const u32 saved = seed;
    std::vector<f32> first, second, others;
    for (int i = 0; i < 100; i++)
        first.push_back(SeededDraw());
    seed = saved;
    for (int i = 0; i < 100; i++) {
        others.push_back(f32(platform::nextRandom()) * 0x1p-31f);
        second.push_back(SeededDraw());
    }
    ComponentRegistry::instance().currentSeed = nullptr;
    EXPECT_EQ(first, second);
    EXPECT_NE(first[0], first[1]);
    EXPECT_NE(first.back(), others.back()) << "what others draw gives the race's draws away";
}

TEST(SeededDraw, StaysBelowOne) {
    u32 state = 0x8DBDBB1E;  // the largest value of the sequence follows this one
    ComponentRegistry::instance().currentSeed = &state;
    const f32 largest = SeededDraw();
    ComponentRegistry::instance().currentSeed = nullptr;
    EXPECT_EQ(state, 0x7FFFFFFFu);
    EXPECT_LT(largest, 1);
    EXPECT_GT(largest, 0.9999999f);
}

}  // namespace
}  // namespace corvanta
