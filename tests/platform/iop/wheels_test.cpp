#include "platform/wheels.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "platform/host/force_effects.h"
#include "platform/host/steering_wheels.h"
#include "platform/iop/wheel_players.h"
#include "platform/testing.h"

namespace platform {
namespace {

using wheels::ForceEffect;

TEST(Wheels, RefuseACallWhileAnotherIsInProgress) {
    ASSERT_TRUE(testing::runScript("0 wheel0 plug 18\n"));
    EXPECT_TRUE(wheels::enumHint());
    EXPECT_FALSE(wheels::enumHint());
    EXPECT_EQ(wheels::enumerate(0), 18);
    EXPECT_EQ(wheels::enumerate(1), 0);
    const i32 handle = wheels::open(0);
    const i32 effect = wheels::downloadEffect(handle, {});
    ASSERT_GE(effect, 0);

    EXPECT_TRUE(wheels::startEffect(effect));
    EXPECT_FALSE(wheels::stopEffect(effect));
    EXPECT_EQ(testing::refusedWheelCalls(), 1u);
    EXPECT_TRUE(wheels::idle(false));
    EXPECT_TRUE(wheels::stopEffect(effect));
}

TEST(InputScript, RefusesWhatNoWheelDoes) {
    for (const char* line :
         {"wheel0", "wheel0 plug", "wheel0 plug 19", "wheel2 plug 18", "wheel0 axis 4 0", "wheel0 axis 0 1.5",
          "wheel0 axis 2 -1", "wheel0 axis 0 nan", "wheel0 press 32", "wheel0 hat 9", "wheel0 turn 1"})
        EXPECT_FALSE(testing::runScript("0 " + std::string(line))) << line;
}

TEST(Wheels, TellTheHostOnceOfEveryChangeOfTheirForces) {
    wheels::plugHostWheel(0, true);
    wheels::Forces felt;
    for (i32 round = 0; round < 2; round++) {
        const i32 handle = wheels::open(0);
        EXPECT_TRUE(wheels::startEffect(wheels::downloadEffect(handle, {})));
        EXPECT_TRUE(wheels::idle(false));
        EXPECT_TRUE(wheels::hostForces(0, felt)) << round;
        EXPECT_TRUE(felt.effects[0].running);
        EXPECT_FALSE(wheels::hostForces(0, felt));
        wheels::close(handle);
    }
    EXPECT_TRUE(wheels::hostForces(0, felt));
    EXPECT_FALSE(felt.effects[0].running) << "the wheel is closed";
}

class HostWheels : public ::testing::Test {
protected:
    HostWheels() {
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        EXPECT_EQ(SDL_Init(SDL_INIT_JOYSTICK), 0) << SDL_GetError();
    }
    ~HostWheels() override { SDL_Quit(); }

    // Does the work of the window's thread.
    static void update() {
        SDL_JoystickUpdate();
        for (SDL_Event event; SDL_PollEvent(&event);)
            steering_wheels::handle(event);
        steering_wheels::update();
    }

    static wheels::Report read() {
        update();
        wheels::Report report;
        const i32 handle = wheels::open(0);
        EXPECT_TRUE(wheels::readMulti({&handle, 1}, &report));
        EXPECT_TRUE(wheels::idle(false));
        return report;
    }
};

TEST_F(HostWheels, ArePluggedReadAndPulled) {
    const i32 pad = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, 6, 15, 0);
    const i32 device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_WHEEL, 3, 12, 1);
    ASSERT_GE(device, 0) << SDL_GetError();
    EXPECT_FALSE(steering_wheels::isWheel(pad));
    EXPECT_TRUE(steering_wheels::isWheel(device));

    update();
    EXPECT_TRUE(wheels::enumHint());
    EXPECT_EQ(wheels::enumerate(0), 18);
    EXPECT_EQ(wheels::enumerate(1), 0);
    EXPECT_EQ(read().throttle, 0) << "a pedal counts from its first movement";

    SDL_Joystick* const joystick = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(device));
    SDL_JoystickSetVirtualAxis(joystick, 0, -32768);
    SDL_JoystickSetVirtualAxis(joystick, 1, 32767);
    SDL_JoystickSetVirtualAxis(joystick, 2, -32768);
    SDL_JoystickSetVirtualButton(joystick, 0, 1);
    SDL_JoystickSetVirtualButton(joystick, 11, 1);
    SDL_JoystickSetVirtualHat(joystick, 0, SDL_HAT_LEFT);
    const wheels::Report first = read();
    EXPECT_EQ(first.steering, -32767);
    EXPECT_EQ(first.throttle, 0);
    EXPECT_EQ(first.brake, 0);
    EXPECT_EQ(first.buttons, 1u << 16 | 1u << 27);
    EXPECT_EQ(first.hat, 6);

    SDL_JoystickSetVirtualAxis(joystick, 1, -32768);
    SDL_JoystickSetVirtualAxis(joystick, 2, 32767);
    const wheels::Report pressed = read();
    EXPECT_EQ(pressed.throttle, 65535);
    EXPECT_EQ(pressed.brake, 65535);

    SDL_JoystickDetachVirtual(device);
    update();
    EXPECT_TRUE(wheels::enumHint());
    EXPECT_EQ(wheels::enumerate(0), 0);
}

TEST_F(HostWheels, AreChosenByTheSetting) {
    const i32 pad = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, 6, 15, 0);
    const i32 wheel = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_WHEEL, 3, 12, 1);
    const std::string name = SDL_JoystickNameForIndex(pad);
    testing::set(settings::Key::Wheel, name.substr(1, 6).c_str());
    EXPECT_TRUE(steering_wheels::isWheel(pad));
    testing::set(settings::Key::Wheel, "none");
    EXPECT_FALSE(steering_wheels::isWheel(wheel));
}

TEST(HapticEffect, FollowsFromTheConsolesForce) {
    const SDL_HapticEffect push = hapticEffect({ForceEffect::Constant, {-1, 20, -255, 90}});
    EXPECT_EQ(push.type, SDL_HAPTIC_CONSTANT);
    EXPECT_EQ(push.constant.length, SDL_HAPTIC_INFINITY);
    EXPECT_EQ(push.constant.delay, 20);
    EXPECT_EQ(push.constant.level, -32767);
    EXPECT_EQ(push.constant.direction.dir[0], 27000) << "it comes from the left and pushes to the right";

    const SDL_HapticEffect ramp = hapticEffect({ForceEffect::Ramp, {500, 0, 0, 255, -450}});
    EXPECT_EQ(ramp.type, SDL_HAPTIC_RAMP);
    EXPECT_EQ(ramp.ramp.length, 500u);
    EXPECT_EQ(ramp.ramp.start, 0);
    EXPECT_EQ(ramp.ramp.end, 32767);
    EXPECT_EQ(ramp.ramp.direction.dir[0], 9000);

    const SDL_HapticEffect wave = hapticEffect({ForceEffect::SawDown, {100, 0, 255, 0, 50, -270, 50}});
    EXPECT_EQ(wave.type, SDL_HAPTIC_SAWTOOTHDOWN);
    EXPECT_EQ(wave.periodic.magnitude, 16383);
    EXPECT_EQ(wave.periodic.direction.dir[0], 18000);
    EXPECT_EQ(wave.periodic.period, 50);
    EXPECT_EQ(wave.periodic.phase, 9000);

    const SDL_HapticEffect spring = hapticEffect({ForceEffect::Spring, {-1, 0, -255, 51, 255, 0, 100, 0}});
    EXPECT_EQ(spring.type, SDL_HAPTIC_SPRING);
    EXPECT_EQ(spring.condition.center[0], -32767);
    EXPECT_EQ(spring.condition.deadband[0], 13107);
    EXPECT_EQ(spring.condition.left_sat[0], 65535);
    EXPECT_EQ(spring.condition.left_coeff[0], 32767);
    EXPECT_EQ(spring.condition.right_sat[0], 0);
    EXPECT_EQ(spring.condition.right_coeff[0], 0);
}

}  // namespace
}  // namespace platform
