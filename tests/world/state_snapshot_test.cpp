#include "world/state_snapshot.h"

#include <gtest/gtest.h>

#include <array>

#include "core/memory/memory.h"
#include "world/component.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

ComponentRegistry& components = ComponentRegistry::instance();

// One component of each size, and a race's seed.
struct SeededRace {
    SeededRace() { components.currentSeed = &seed; }
    ~SeededRace() { components.currentSeed = nullptr; }

    u32 seed = 7;
    std::array<u8, 3> small{1, 2, 3};
    std::array<u32, 100> large{4};
    DataComponent smallComponent{&small, sizeof small};
    DataComponent largeComponent{&large, sizeof large};
};

TEST(StateSnapshot, BringsBackComponentsClockAndSeedAsOftenAsAsked) {
    SeededRace race;
    StateSnapshot snapshot(components);
    snapshot.Restore();
    EXPECT_EQ(race.small[2], 3) << "restored before anything was captured";

    const f64 time = 7200 + 1.0 / 3;
    GameClock::SetTime(time);
    snapshot.Capture();
    for (int round = 0; round < 2; round++) {
        race.small[2] = 9;
        race.large[99] = 9;
        race.seed = 9;
        GameClock::Advance();
        snapshot.Restore();
        EXPECT_EQ(race.small[2], 3);
        EXPECT_EQ(race.large[99], 0u);
        EXPECT_EQ(race.seed, 7u);
        EXPECT_EQ(GameClock::ExactTime(), time);
    }
}

TEST(StateSnapshot, LeavesComponentsAloneThatWereMadeAfterTheCapture) {
    SeededRace race;
    u32 early = 1, late = 2;
    StateSnapshot snapshot(components);
    alignas(DataComponent) std::byte place[sizeof(DataComponent)];
    DataComponent* component = new (place) DataComponent(&early, sizeof early);
    snapshot.Capture();
    component->~DataComponent();
    component = new (place) DataComponent(&late, sizeof late);  // another one at the same address
    race.small[0] = 9;
    snapshot.Restore();
    EXPECT_EQ(late, 2u);
    EXPECT_EQ(race.small[0], 1);

    snapshot.Capture();
    late = 3;
    snapshot.Restore();
    EXPECT_EQ(late, 2u);
    component->~DataComponent();
}

TEST(StateSnapshot, AllocatesNothingOnceItKnowsTheRace) {
    SeededRace race;
    StateSnapshot snapshot(components);
    snapshot.Capture();
    const u64 before = Memory::GetAllocationCount();
    for (int i = 0; i < 100; i++) {
        snapshot.Capture();
        snapshot.Restore();
    }
    EXPECT_EQ(Memory::GetAllocationCount(), before);
}

// A component whose captured state is more than bytes.
struct TextComponent : Component {
    String text;
    mutable int holders = 0;

    void MakeHolder(void* holder) const override {
        new (holder) String;
        holders++;
    }
    void FreeHolder(void* holder) const override {
        static_cast<String*>(holder)->~String();
        holders--;
    }
    u32 GetStateSize() const override { return sizeof(String); }
    void Capture(void* holder) const override { *static_cast<String*>(holder) = text; }
    void Restore(const void* holder) override { text = *static_cast<const String*>(holder); }
};

TEST(ComponentSnapshotHolder, GivesBackWhatTheCapturedStatesOwn) {
    TextComponent component;
    component.text = "grid";
    ComponentSnapshotHolder snapshot(components);
    snapshot.Restore();
    EXPECT_STREQ(component.text.text, "grid") << "restored without a snapshot";

    snapshot.Prepare();
    snapshot.Save();
    const SeededRace laterComponents;
    snapshot.Save();
    EXPECT_EQ(component.holders, 1);
    component.text = "finish";
    snapshot.Restore();
    EXPECT_STREQ(component.text.text, "grid");
    snapshot.Release();
    EXPECT_EQ(component.holders, 0);
}

}  // namespace
}  // namespace corvanta
