#include "race/player/player_input.h"

#include <gtest/gtest.h>

#include "devices/pad_manager.h"
#include "devices/wheels/wheel_manager.h"
#include "tests/support/device_test.h"
#include "tests/support/published.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

using Controls = CarControlBlock;

class ViewInputTest : public DeviceTest {
protected:
    ViewInputTest() {
        GameClock::SetRate(50);
        poll(10);
    }

    Controls After(const char* lines, int frames = 3) {
        input(lines);
        for (; frames > 0; --frames) {
            poll();
            view.Update(inputAllowed);
        }
        return published<Controls>("car.playerinput");
    }

    const std::unique_ptr<PadManager> pads{new PadManager};
    Published<CarDynamicsState> car{StringRef("car.dynamics").hash()};
    ControllerEntry entry{StringRef("pad(0/0)").hash()};
    ViewInput view{"car", entry};
    bool inputAllowed = true;
};

TEST_F(ViewInputTest, ReadsAPadInEachConfiguration) {
    After(
        "0 pad0 pressure cross 255\n0 pad0 pressure square 51\n0 pad0 pressure r2 102\n"
        "0 pad0 stick ry 0\n0 pad0 stick lx 64\n");
    constexpr u32 held = Controls::AnyButton | Controls::Accept | Controls::LookBack;
    const struct {
        u32 configuration, sensitivity;
        Controls controls;
    } cases[] = {
        {0, 0, {127, 25, -2962, held}},
        {1, 1, {127, 0, -4444, held}},
        {2, 2, {50, 0, -6666, held}},
        {9, 9, {127, 25, -6666, held}},
    };
    for (const auto& [configuration, sensitivity, controls] : cases) {
        entry.configuration = configuration;
        entry.sensitivity = sensitivity;
        EXPECT_EQ(After(""), controls) << configuration;
    }
    inputAllowed = false;
    EXPECT_EQ(After(""), (Controls{0, 0, 0, Controls::AnyButton | Controls::Accept}));
    EXPECT_EQ(After("0 pad0 pull\n"), (Controls{0, 0, 0, Controls::ControllerMissing}));
}

TEST_F(ViewInputTest, SteersByButtonsSlowlyInAndQuicklyBack) {
    input("0 pad0 press right\n");
    poll(2);
    EXPECT_NEAR(After("", 10).steering, 9000, 1);
    EXPECT_EQ(After("", 10).steering, 15000);
    input("0 pad0 release right\n0 pad0 press left\n");
    poll(2);
    EXPECT_NEAR(After("", 5).steering, 6000, 1);
    EXPECT_NEAR(After("", 4 + 5).steering, -4500, 1);
    EXPECT_EQ(After("0 pad0 release left\n", 6).steering, 0);
}

TEST_F(ViewInputTest, TheButtonThatClosesAMenuIsNoPressInTheCar) {
    const auto changesCamera = [&](const char* lines) {
        return (After(lines).buttons & Controls::ChangeCamera) != 0;
    };
    EXPECT_TRUE(changesCamera("0 pad0 press triangle\n"));
    After("0 pad0 release triangle\n");
    for (const bool raceGoesOn : {false, true}) {
        raceGoesOn ? view.ShareWithMenu(true) : view.Pause();
        EXPECT_FALSE(raceGoesOn && changesCamera("0 pad0 press triangle\n0 pad0 press cross\n"));
        EXPECT_EQ(published<Controls>("car.playerinput").throttle, raceGoesOn ? Controls::fullPedal : 0);
        EXPECT_FALSE(published<Controls>("car.playerinput").buttons & Controls::Accept);
        view.ShareWithMenu(false);
        EXPECT_FALSE(changesCamera("0 pad0 press triangle\n"));
        After("0 pad0 release triangle\n");
        EXPECT_TRUE(changesCamera("0 pad0 press triangle\n"));
        After("0 pad0 release triangle\n");
    }
}

TEST_F(ViewInputTest, FollowsThePlayerToAnotherCar) {
    After("0 pad0 press cross\n");
    view.SetCar("other");
    EXPECT_EQ(published<Controls>("car.playerinput").throttle, 0);
    EXPECT_EQ(published<Controls>("other.playerinput").throttle, 127);
}

TEST_F(ViewInputTest, ShakesThePadUntilThePause) {
    const auto motors = [] {
        poll();
        return std::pair<int, int>(platform::testing::actuators(0).value[0],
                                   platform::testing::actuators(0).value[1]);
    };
    car.collisionStrength = 5;
    car.speed = 20;
    car.contactBits = 0xf;
    car.surface[2] = 17;
    After("");
    EXPECT_EQ(motors(), std::pair(0, 0)) << "he doesn't want it";
    entry.vibration = 1;
    After("");
    EXPECT_EQ(motors(), std::pair(255, 100));
    view.Pause();
    EXPECT_EQ(motors(), std::pair(0, 0));
}

TEST_F(ViewInputTest, ReadsAWheelAndCentresItHarderWithSpeed) {
    input("0 wheel0 plug 18\n");
    const std::unique_ptr<WheelManager> wheels(new WheelManager);
    entry = {StringRef("wheel(0/0)").hash(), 2};
    poll(3);
    EXPECT_EQ(After("0 wheel0 axis 0 -1\n0 wheel0 axis 2 1\n0 wheel0 press 23\n", 6),
              (Controls{127, 0, -15000, Controls::AnyButton | Controls::GearUp}));

    const auto stiffness = [&] {
        After("", 6);
        i32 sum = 0;
        for (const auto& effect : platform::testing::wheelEffects(0))
            sum += effect.running ? effect.force.parameter[6] : 0;
        return sum;
    };
    const i32 standing = stiffness();
    EXPECT_GT(standing, 0);
    car.speed = 50;
    EXPECT_GT(stiffness(), 3 * standing);
    inputAllowed = false;
    EXPECT_EQ(stiffness(), 0);
    EXPECT_EQ(platform::testing::wheelEffects(0).size(), 7u);
}

}  // namespace
}  // namespace corvanta
