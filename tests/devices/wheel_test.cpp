#include "devices/wheels/wheel.h"

#include <gtest/gtest.h>

#include "core/memory/memory.h"
#include "devices/hid_manager.h"
#include "devices/pad_manager.h"
#include "devices/wheels/wheel_manager.h"
#include "tests/support/device_test.h"

namespace corvanta {
namespace {

using platform::testing::refusedWheelCalls;
using platform::testing::slowWheels;
using platform::testing::wheelEffects;
using platform::wheels::ForceEffect;

class WheelTest : public DeviceTest {
protected:
    ~WheelTest() override { EXPECT_EQ(refusedWheelCalls(), 0u) << "two calls at once"; }

    void plug(const char* lines) {
        input(lines);
        manager.reset(new WheelManager);
        poll(3);
    }

    static InputDevice* wheel(int number) { return found(number == 0 ? "wheel(0/0)" : "wheel(1/0)"); }

    // The port of the first wheel.
    static WheelPort& forces() { return wheel(0)->GetForceFeedback()->port; }

    std::unique_ptr<WheelManager> manager;
};

TEST_F(WheelTest, IsSteered) {
    plug("0 wheel0 plug 18\n");
    const InputDevice* const device = wheel(0);
    ASSERT_NE(device, nullptr);
    EXPECT_TRUE(device->name.equalsExact("DrivingForce"));
    EXPECT_EQ(wheel(1), nullptr);

    input(
        "0 wheel0 axis 0 -1.0\n"
        "0 wheel0 axis 1 1\n"
        "0 wheel0 axis 2 1\n"
        "0 wheel0 axis 3 0.2\n"
        "0 wheel0 press 16\n"
        "0 wheel0 press 20\n"
        "0 wheel0 hat 6\n");
    poll(3);
    EXPECT_EQ(device->axes[0], -1);
    EXPECT_EQ(device->axes[1], 1);
    EXPECT_EQ(device->axes[2], 1);
    EXPECT_FLOAT_EQ(device->axes[3], 0.2f);
    EXPECT_EQ(device->buttons, 1u << buttonCross | 1u << buttonStart | 1u << buttonLeft);

    input("0 wheel0 release 16\n0 wheel0 hat 7\n");
    poll(3);
    EXPECT_EQ(device->buttons, 1u << buttonStart) << "between two directions there is none";
    input("0 wheel0 hat 8\n");
    poll(3);
    EXPECT_EQ(device->buttons, 1u << buttonStart);

    input("0 wheel0 pull\n0 wheel0 plug 18\n");
    poll(2);
    EXPECT_EQ(wheel(0)->axes[2], 0) << "the next wheel's pedals";
}

TEST_F(WheelTest, BesideAnotherIsReadOnItsOwn) {
    plug("0 wheel0 plug 18\n0 wheel1 plug 18\n");
    input("0 wheel0 axis 0 -1\n0 wheel1 axis 0 1\n");
    poll(3);
    EXPECT_EQ(wheel(0)->axes[0], -1);
    EXPECT_EQ(wheel(1)->axes[0], 1);
}

TEST_F(WheelTest, HasTheButtonsOfAPad) {
    plug("0 wheel0 plug 18\n");
    constexpr Button buttons[] = {buttonCross, buttonSquare, buttonCircle,    buttonTriangle,
                                  buttonStart, buttonSelect, buttonL1,        buttonR1,
                                  buttonL2,    buttonR2,     buttonLeftStick, buttonRightStick};
    for (int i = 0; i < 12; ++i) {
        const std::string number = std::to_string(16 + i);
        input(("0 wheel0 press " + number).c_str());
        poll(3);
        EXPECT_EQ(wheel(0)->buttons, 1u << buttons[i]) << number;
        input(("0 wheel0 release " + number).c_str());
    }
}

TEST_F(WheelTest, OfTheFirstTypeHasOneButtonForStartAndCross) {
    plug("0 wheel1 plug 17\n0 wheel1 press 3\n0 wheel1 hat 2\n");
    ASSERT_NE(wheel(0), nullptr) << "numbers follow from the order, not from the socket";
    EXPECT_TRUE(wheel(0)->name.equalsExact("GTForce"));
    poll(2);
    EXPECT_EQ(wheel(0)->buttons, 1u << buttonCross | 1u << buttonStart);
}

TEST_F(WheelTest, FeelsAnEffectChangeStartStopAndEndWhenItIsPulled) {
    plug("0 wheel0 plug 18\n");
    WheelPort& port = forces();
    const int slot = port.CreateEffect(ForceEffect::Spring);
    ASSERT_EQ(slot, 0);
    EXPECT_EQ(port.GetEffectCount(), 1);
    ASSERT_EQ(wheelEffects(0).size(), 1u);
    EXPECT_EQ(wheelEffects(0)[0].force.kind, ForceEffect::Spring);
    EXPECT_FALSE(wheelEffects(0)[0].running);

    port.SetEffect6(slot, 1, 2, 3, 4, 5, 6);
    port.StartEffect(slot);
    EXPECT_FALSE(wheelEffects(0)[0].running) << "the frame only asks";
    poll();
    platform::clock::waitVBlank();
    EXPECT_TRUE(wheelEffects(0)[0].running);
    EXPECT_EQ(wheelEffects(0)[0].force, (ForceEffect{ForceEffect::Spring, {-1, 0, 1, 2, 4, 3, 6, 5}}));

    port.StopEffect(slot);
    poll(2);
    EXPECT_FALSE(wheelEffects(0)[0].running);

    port.StartEffect(slot);
    poll(2);
    ASSERT_TRUE(wheelEffects(0)[0].running);
    input("0 wheel0 pull\n");
    poll(2);
    EXPECT_EQ(wheel(0), nullptr);
    EXPECT_TRUE(wheelEffects(0).empty());
    port.StartEffect(slot);  // by a caller that kept the port
    EXPECT_EQ(port.CreateEffect(ForceEffect::Spring), -1);
    port.SetProperty2(true);

    input("0 wheel0 plug 18\n");
    poll(3);
    ASSERT_NE(wheel(0), nullptr);
    EXPECT_EQ(&forces(), &port);
    EXPECT_EQ(port.CreateEffect(ForceEffect::Constant), 0) << "the slots are free";
}

TEST_F(WheelTest, TakesEachChangeOfAnEffect) {
    plug("0 wheel0 plug 18\n");
    WheelPort& port = forces();
    ASSERT_EQ(port.CreateEffect(ForceEffect::Sine), 0);
    const auto effect = [] {
        poll(2);
        return wheelEffects(0)[0].force;
    };
    port.SetEffect5(0, 1, 2, 3, 4, 5);
    EXPECT_EQ(effect(), (ForceEffect{ForceEffect::Sine, {-1, 0, 1, 2, 3, 4, 5, 0, 0, 0, 255}}));
    port.SetEffect2(0, 6, 7);
    port.SetEffect1(0, 500);
    EXPECT_EQ(effect(), (ForceEffect{ForceEffect::Sine, {500, 0, 6, 7, 3, 4, 5, 0, 0, 0, 255}}));
}

TEST_F(WheelTest, CentresItselfOnlyWhenItIsAskedTo) {
    using platform::wheels::getProperty, platform::wheels::Property;
    plug("0 wheel0 plug 18\n");
    const i32 handle = forces().GetHandle();
    EXPECT_EQ(getProperty(handle, Property::Centring), 0);
    slowWheels(7'000);
    const auto beginRead = [] {
        poll();
        platform::kernel::sleep(1'000);
    };
    beginRead();
    forces().SetProperty2(true);
    EXPECT_EQ(getProperty(handle, Property::Centring), 1);
    beginRead();
    forces().SetProperty3(40);
    EXPECT_EQ(getProperty(handle, Property::Strength), 40);
    beginRead();
    EXPECT_EQ(forces().CreateEffect(ForceEffect::Constant), 0);
}

TEST_F(WheelTest, TakesTenEffectsAndIgnoresOtherSlots) {
    plug("0 wheel0 plug 18\n");
    EXPECT_EQ(forces().CreateEffect(ForceEffect::kindCount), -1);
    for (int slot = 0; slot < 10; ++slot)
        EXPECT_EQ(forces().CreateEffect(slot % ForceEffect::kindCount), slot);
    EXPECT_EQ(forces().CreateEffect(ForceEffect::Constant), -1);
    for (const int slot : {-1, 10, 1'000'000}) {
        forces().SetEffect2(slot, 1, 2);
        forces().StartEffect(slot);
        forces().StopEffect(slot);
    }
    poll(3);
    for (const auto& effect : wheelEffects(0))
        EXPECT_FALSE(effect.running);
    manager.reset();
    EXPECT_TRUE(wheelEffects(0).empty()) << "nothing pulls at it when the game has ended";
}

TEST_F(WheelTest, FrameNeverWaitsForASlowDevice) {
    const std::unique_ptr<HIDManager> usb(new HIDManager(1, 1));
    const std::unique_ptr<PadManager> pads(new PadManager);
    plug(
        "0 pad1 plug analogue\n"
        "0 keyboard plug\n"
        "0 mouse plug\n"
        "0 wheel0 plug 18\n"
        "0 wheel1 plug 18\n");
    ASSERT_NE(wheel(1), nullptr);
    for (int number = 0; number < 2; ++number)
        for (int slot = 0; slot < 10; ++slot)
            wheel(number)->GetForceFeedback()->port.CreateEffect(ForceEffect::Constant);
    poll(10);

    input("0 keyboard down 4\n");  // it repeats
    slowWheels(7'000);
    const u64 allocations = Memory::GetAllocationCount();
    for (int frame = 0; frame < 50; ++frame) {
        platform::clock::waitVBlank();
        const u64 start = platform::clock::microseconds();
        for (int number = 0; number < 2; ++number) {
            WheelPort& port = wheel(number)->GetForceFeedback()->port;
            for (int slot = 0; slot < 10; ++slot) {
                port.SetEffect2(slot, frame, 90);
                port.StartEffect(slot);
                port.SetEffect1(slot, 100);
            }
        }
        PolledDevice::PollAll();
        EXPECT_EQ(platform::clock::microseconds(), start);
    }
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);

    input("0 wheel0 pull\n");  // while a call is in progress
    poll(3);
    EXPECT_EQ(wheel(1), nullptr);
    ASSERT_NE(wheel(0), nullptr);
    input("0 wheel1 axis 0 1\n");
    poll(4);
    EXPECT_EQ(wheel(0)->axes[0], 1);
}

TEST(WheelOperations, MergeWithWhatWaitsForTheSameEffect) {
    using enum WheelOperations::Kind;
    const struct {
        std::vector<WheelOperations::Kind> asked, taken;
    } cases[] = {
        {{Update, Update, Start}, {Start, Update}},
        {{Start, Stop}, {Stop}},
        {{Stop, Update}, {Stop}},
        {{Stop, Start, Update}, {Start, Update}},
        {{Start, Update, Start}, {Start, Update}},
        {{Start, Update, Stop}, {Stop}},
    };
    for (const auto& [asked, taken] : cases) {
        WheelOperations operations;
        for (const auto kind : asked)
            operations.Ask(kind, 1, 9);
        EXPECT_EQ(operations.Count(), 1);
        std::vector<WheelOperations::Kind> found;
        while (operations.Count() > 0) {
            const WheelOperations::Operation next = operations.Take();
            EXPECT_EQ(next.wheel, 1);
            EXPECT_EQ(next.effect, 9);
            found.push_back(next.kind);
        }
        EXPECT_EQ(found, taken) << "case " << &asked - &cases[0].asked;
    }
}

TEST(WheelOperations, AreTakenInTurnAndNeverMoreThan22) {
    WheelOperations operations;
    EXPECT_EQ(operations.Take().kind, WheelOperations::None);
    for (int round = 0; round < 100; ++round) {
        operations.AskRead();
        for (int entry = 0; entry < 20; ++entry) {
            operations.Ask(WheelOperations::Start, entry / 10, entry % 10);
            operations.Ask(WheelOperations::Update, entry / 10, entry % 10);
        }
        EXPECT_LE(operations.Count(), 22);
    }
    const int first = operations.Take().effect;
    operations.Ask(WheelOperations::Start, 0, first);
    EXPECT_NE(operations.Take().effect, first) << "an effect that changes all the time holds up no other";
}

}  // namespace
}  // namespace corvanta
