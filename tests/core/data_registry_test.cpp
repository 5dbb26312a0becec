#include "core/data_registry.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace corvanta {
namespace {

struct Telemetry {
    u32 speed = 0, gear = 0;
};

TEST(DataRegistry, KeepsSlotsOnTheBlockOrOnZeros) {
    constexpr HString key{1};
    Telemetry first{300, 6}, second{80, 2};
    const Telemetry *early = nullptr, *late = nullptr;

    DataRegistry::Subscribe(key, &early);
    EXPECT_EQ(early->speed, 0u);
    DataRegistry::Publish(key, &first, sizeof first);
    DataRegistry::Subscribe(key, &late);
    EXPECT_EQ(early, &first);
    EXPECT_EQ(late, &first);

    DataRegistry::Withdraw(key);
    EXPECT_NE(early, &first);
    EXPECT_EQ(early, late);
    EXPECT_EQ(early->gear, 0u);

    DataRegistry::Unsubscribe(key, &late);
    DataRegistry::Publish(key, &second, sizeof second);
    EXPECT_EQ(early, &second);
    EXPECT_NE(late, &second);

    DataRegistry::Unsubscribe(key, &early);
    DataRegistry::Subscribe(key, &late);
    EXPECT_EQ(late, &second) << "it stays published without subscribers";
}

TEST(DataRegistry, GivesEverySubscriberZerosOfItsOwnSize) {
    constexpr HString key{2};
    const u8 *small = nullptr, *large = nullptr;
    u8 block = 1;
    DataRegistry::Subscribe(key, &small, 1);
    DataRegistry::Subscribe(key, &large, 5000);
    const auto allZero = [&] { return std::all_of(large, large + 5000, [](u8 byte) { return byte == 0; }); };
    EXPECT_EQ(small, large);
    EXPECT_TRUE(allZero());

    DataRegistry::Publish(key, &block, 1);
    DataRegistry::Withdraw(key);
    EXPECT_EQ(small, large);
    EXPECT_TRUE(allZero());

    const u8* const zeros = large;
    DataRegistry::Withdraw(key);
    EXPECT_EQ(large, zeros) << "nothing was published any more";
}

TEST(DataRegistry, CountsASlotAsOftenAsItSubscribed) {
    constexpr HString key{3};
    u32 block = 1;
    const u32* slot = nullptr;
    DataRegistry::Subscribe(key, &slot);
    DataRegistry::Subscribe(key, &slot);
    DataRegistry::Unsubscribe(key, &slot);
    DataRegistry::Publish(key, &block, sizeof block);
    EXPECT_EQ(slot, &block);
}

TEST(DataRegistry, LeavesOldSlotsOnTheOldBlockWhenPublishedTwice) {
    constexpr HString key{4};
    u32 first = 1, second = 2;
    const u32 *early = nullptr, *late = nullptr;
    DataRegistry::Subscribe(key, &early);
    DataRegistry::Publish(key, &first, sizeof first);
    DataRegistry::Publish(key, &second, sizeof second);
    DataRegistry::Subscribe(key, &late);
    EXPECT_EQ(early, &first);
    EXPECT_EQ(late, &second);
}

}  // namespace
}  // namespace corvanta
