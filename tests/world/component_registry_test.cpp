#include "world/component_registry.h"

#include <gtest/gtest.h>

#include <bit>
#include <limits>
#include <vector>

#include "core/streams/memory_streams.h"
#include "world/component.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

ComponentRegistry& registry = ComponentRegistry::instance();

struct Word : DataComponent {
    explicit Word(u32 start) : DataComponent(&value, sizeof value), value(start) {}
    u32 value;
};

struct RefusesZero : Word {
    using Word::Word;
    bool Load(Input& stream) override { return Word::Load(stream) && value != 0; }
};

class ComponentRegistryTest : public testing::Test {
protected:
    ComponentRegistryTest() { registry.currentSeed = &seed; }
    ~ComponentRegistryTest() override { registry.currentSeed = nullptr; }

    std::vector<u32> save() const {
        std::vector<u32> words(registry.GetSaveSize() / sizeof(u32));
        OutputMem stream(words.data(), int(registry.GetSaveSize()));
        registry.SaveAll(stream);
        EXPECT_EQ(stream.written(), int(registry.GetSaveSize()));
        return words;
    }

    static bool load(const std::vector<u32>& words) {
        InputMem stream(words.data(), int(words.size() * sizeof(u32)));
        return registry.LoadAll(stream);
    }

    Word first{1};
    RefusesZero second{2};
    Word third{3};
    u32 seed = 4;
};

TEST_F(ComponentRegistryTest, WritesComponentsInTheirOrderThenClockAndSeed) {
    GameClock::SetTime(1.5);
    EXPECT_EQ(save(), (std::vector<u32>{1, 2, 3, std::bit_cast<u32>(1.5f), 4}));
}

TEST_F(ComponentRegistryTest, TheSavedRaceAndTheRunningOneGoOnAlike) {
    GameClock::SetTime(10000.0001);
    const std::vector<u32> saved = save();
    const auto timeAfterAnHour = [] {
        for (int i = 0; i < 3600 * 60; i++)
            GameClock::Advance();
        return GameClock::ExactTime();
    };
    const f64 running = timeAfterAnHour();
    first.value = third.value = seed = 0;
    ASSERT_TRUE(load(saved));
    EXPECT_EQ(timeAfterAnHour(), running);
    EXPECT_EQ(save()[0], 1u);
    EXPECT_EQ(third.value, 3u);
    EXPECT_EQ(seed, 4u);
}

TEST_F(ComponentRegistryTest, ToldTimesReachTheObserver) {
    static f32 told;
    GameClock::SetObserver([](f32 time) { told = time; });
    ASSERT_TRUE(load({1, 2, 3, std::bit_cast<u32>(2.5f), 4}));
    GameClock::SetObserver(nullptr);
    EXPECT_EQ(told, 2.5f);
}

TEST_F(ComponentRegistryTest, AShortStreamChangesNothing) {
    EXPECT_FALSE(load({9, 9, 9, 9}));
    EXPECT_EQ(first.value, 1u);

    InputMem ended(&first, 0);
    EXPECT_FALSE(first.Load(ended)) << "a component on its own";
}

TEST_F(ComponentRegistryTest, RefusesATimeThatTheClockNeverLeaves) {
    GameClock::SetTime(1);
    EXPECT_FALSE(load({1, 2, 3, std::bit_cast<u32>(std::numeric_limits<f32>::quiet_NaN()), 4}));
    EXPECT_EQ(GameClock::Time(), 1);
}

TEST_F(ComponentRegistryTest, StopsAtTheComponentThatRefuses) {
    EXPECT_FALSE(load({9, 0, 9, 9, 9}));
    EXPECT_EQ(third.value, 3u);
    EXPECT_EQ(seed, 4u);
}

}  // namespace
}  // namespace corvanta
