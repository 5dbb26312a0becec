#include "devices/input_device.h"

#include <gtest/gtest.h>

#include <optional>

namespace corvanta {
namespace {

struct TestDevice : InputDevice {
    explicit TestDevice(StringRef identifier) : InputDevice("Test", identifier) {}
    using InputDevice::setButtons;
};

TEST(InputDevice, IsFoundAndListedUntilItGoes) {
    EXPECT_EQ(InputDevice::First(), nullptr);
    {
        TestDevice first("pad(0/0)"), second("wheel(0/0)"), third("pad(1/0)");
        EXPECT_EQ(InputDevice::Find(StringRef("PAD(1/0)").hash()), &third);
        EXPECT_EQ(InputDevice::Count(), 3);

        int listed = 0;
        u32 previousBucket = 0;
        for (InputDevice* device = InputDevice::First(); device;
             device = InputDevice::Next(device), ++listed) {
            const u32 bucket = device->id.hash().value % 193;
            EXPECT_GE(bucket, previousBucket);
            previousBucket = bucket;
        }
        EXPECT_EQ(listed, 3);
    }
    EXPECT_EQ(InputDevice::Count(), 0);
}

TEST(InputDevice, GivesItsIdentifierToALaterOne) {
    const HString id = StringRef("pad(0/0)").hash();
    std::optional<TestDevice> first("pad(0/0)");
    TestDevice second("pad(0/0)");
    EXPECT_EQ(InputDevice::Find(id), &second);
    first.reset();
    EXPECT_EQ(InputDevice::Find(id), nullptr);
}

TEST(InputDevice, RepeatsAHeldButton) {
    constexpr u32 up = 1 << buttonUp;
    TestDevice device("pad(0/0)");
    const auto pollsToRepeat = [&device](u32 held) {
        device.setButtons(held);
        int polls = 0;
        while (device.repeatCounter != 0 || polls == 0) {
            device.setButtons(held);
            ++polls;
        }
        return polls;
    };
    EXPECT_EQ(pollsToRepeat(up), 20);
    g_buttonRepeatPeriod = 5;
    EXPECT_EQ(pollsToRepeat(0), 5);
    g_buttonRepeatDelay = 30;
    EXPECT_EQ(pollsToRepeat(up), 30);
}

}  // namespace
}  // namespace corvanta
