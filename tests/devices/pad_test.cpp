#include "devices/pad.h"

#include <gtest/gtest.h>

#include "core/memory/memory.h"
#include "devices/pad_manager.h"
#include "platform/pads.h"
#include "tests/support/device_test.h"

namespace corvanta {
namespace {

class PadTest : public DeviceTest {
protected:
    static InputDevice* pad(int port) { return found(port == 0 ? "pad(0/0)" : "pad(1/0)"); }

    static int framesUntilFound(int port) {
        int frames = 0;
        for (; !pad(port) && frames < 100; ++frames)
            poll();
        return frames;
    }
};

TEST_F(PadTest, IsFoundReadFeltPulledAndFoundAgain) {
    const std::unique_ptr<PadManager> manager(new PadManager);
    EXPECT_EQ(framesUntilFound(0), 3);  // the port opened, the controller seen, the device made
    const InputDevice* device = pad(0);
    EXPECT_TRUE(device->name.equalsExact("Korvex 2"));

    poll(3);  // pressure and motors are being set up
    EXPECT_EQ(pad(0)->GetVibration(), nullptr);

    input(
        "0 pad0 press start\n"
        "0 pad0 pressure cross 51\n"
        "0 pad0 stick lx 0\n"
        "0 pad0 stick ly 64\n"
        "0 pad0 stick rx 160\n"
        "0 pad0 stick ry 192\n");
    poll(2);
    EXPECT_EQ(device->buttons, 1u << buttonStart | 1u << buttonCross);
    EXPECT_FLOAT_EQ(device->analog[buttonCross], 0.2f);
    EXPECT_EQ(device->analog[buttonStart], 1);
    EXPECT_EQ(device->analog[buttonSquare], 0);
    EXPECT_EQ(device->axes[0], -1);
    EXPECT_EQ(device->axes[1], -0.5f);
    EXPECT_EQ(device->axes[2], 0.25f);
    EXPECT_EQ(device->axes[3], 0.5f);

    PadVibration* vibration = pad(0)->GetVibration();
    ASSERT_NE(vibration, nullptr);
    vibration->port.SetSmallMotor(true);
    vibration->port.SetLargeMotor(128);
    poll();
    EXPECT_EQ(platform::testing::actuators(0).value[0], 255);
    EXPECT_EQ(platform::testing::actuators(0).value[1], 128);

    input("0 pad0 pull\n");
    poll(2);
    EXPECT_EQ(pad(0), nullptr);
    input("0 pad0 plug analogue\n");
    EXPECT_LT(framesUntilFound(0), 5);
    EXPECT_EQ(pad(0)->GetVibration(), nullptr);
    poll(5);
    EXPECT_NE(pad(0)->GetVibration(), nullptr);
    EXPECT_EQ(platform::testing::actuators(0).value[1], 0) << "the next controller is at rest";
}

TEST_F(PadTest, MeasuresHowHardItsButtonsArePressed) {
    const char* const names[] = {"up", "right", "down",     "left",   "l2",    "r2",
                                 "l1", "r1",    "triangle", "circle", "cross", "square"};
    const std::unique_ptr<PadManager> manager(new PadManager);
    for (int i = 0; i < 12; ++i)
        input(("0 pad0 pressure " + std::string(names[i]) + " " + std::to_string(i + 1)).c_str());
    poll(10);
    for (int i = 0; i < 12; ++i)
        EXPECT_FLOAT_EQ(pad(0)->analog[buttonUp + i], f32(i + 1) / 255) << names[i];
}

TEST_F(PadTest, OfTheDigitalKindHasButtonsOnly) {
    const std::unique_ptr<PadManager> manager(new PadManager);
    input("0 pad1 plug digital\n");
    EXPECT_LT(framesUntilFound(1), 5);

    input("0 pad1 press cross\n");
    poll(5);
    const InputDevice* device = pad(1);
    ASSERT_NE(device, nullptr);
    EXPECT_TRUE(device->name.equalsExact("Digital Controller"));
    EXPECT_EQ(device->buttons, 1u << buttonCross);
    EXPECT_EQ(device->analog[buttonCross], 0);
    EXPECT_EQ(pad(1)->GetVibration(), nullptr);
}

TEST_F(PadTest, IsSwitchedToItsAnalogueMode) {
    u8 buffer[256];
    platform::pads::openPort(0, 0, buffer);
    platform::pads::state(0, 0);
    ASSERT_TRUE(platform::pads::setMainMode(0, 0, 0, false));
    ASSERT_EQ(platform::pads::controllerId(0, 0), 4);

    const std::unique_ptr<PadManager> manager(new PadManager);
    platform::testing::failRequest(0);
    framesUntilFound(0);
    ASSERT_NE(pad(0), nullptr);
    EXPECT_TRUE(pad(0)->name.equalsExact("Korvex 2"));

    poll(5);
    ASSERT_TRUE(platform::pads::setMainMode(0, 0, 0, false));
    poll();
    EXPECT_EQ(pad(0), nullptr);
    poll(2);
    ASSERT_NE(pad(0), nullptr);
    EXPECT_TRUE(pad(0)->name.equalsExact("Digital Controller")) << "what it insists on";
}

TEST_F(PadTest, IsMadeAsSoonAsTheDeviceHeapHasRoom) {
    const std::unique_ptr<PadManager> manager(new PadManager);
    std::vector<void*> blocks;
    while (void* block = DeviceHeap::Alloc(64))
        blocks.push_back(block);
    poll(10);
    EXPECT_EQ(pad(0), nullptr);
    for (void* block : blocks)
        DeviceHeap::Free(block);
    poll();
    EXPECT_NE(pad(0), nullptr);
}

TEST_F(PadTest, IsPolledWithoutAllocating) {
    const std::unique_ptr<PadManager> manager(new PadManager);
    input("0 pad1 plug analogue\n");
    poll(10);
    ASSERT_NE(pad(1), nullptr);
    const u64 before = Memory::GetAllocationCount();
    poll(60);
    EXPECT_EQ(Memory::GetAllocationCount(), before);
}

TEST_F(PadTest, AsksAgainWhenARequestFailsOrTakesLong) {
    const std::unique_ptr<PadManager> manager(new PadManager);
    framesUntilFound(0);
    platform::testing::failRequest(0);
    poll(2);
    platform::testing::delayRequests(0, 10);
    poll(10);
    EXPECT_EQ(pad(0)->GetVibration(), nullptr);
    poll(10);
    EXPECT_NE(pad(0)->GetVibration(), nullptr);
}

}  // namespace
}  // namespace corvanta
