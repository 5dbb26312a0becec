#include "platform/host/controllers.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <iterator>
#include <numeric>

#include "platform/host/keyboard_mouse.h"
#include "platform/pads.h"
#include "platform/testing.h"

namespace platform::controllers {
namespace {

TEST(HeldButtons, OnOnePortTheStrongerInputCounts) {
    Held keyboard{.plugged = true};
    keyboard.pressure[Cross] = 255;
    keyboard.pressure[L2] = 255;
    Held pad{.plugged = true, .stick = {stickCentre, 100, 0, 140}};
    pad.pressure[Cross] = 40;
    pad.pressure[Start] = 255;

    for (const Held& both : {join(keyboard, pad), join(pad, keyboard)}) {
        EXPECT_TRUE(both.plugged);
        for (i32 button = 0; button < buttonCount; button++)
            EXPECT_EQ(both.pressure[button], button == Cross || button == L2 || button == Start ? 255 : 0)
                << button;
        for (i32 axis = 0; axis < stickCount; axis++)
            EXPECT_EQ(both.stick[axis], pad.stick[axis]) << axis;
    }
    EXPECT_FALSE(join({}, {}).plugged);
}

// Game controllers of the test's own.
class HostControllers : public ::testing::Test {
protected:
    HostControllers() {
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        EXPECT_EQ(SDL_Init(SDL_INIT_GAMECONTROLLER), 0) << SDL_GetError();
    }
    ~HostControllers() override { SDL_Quit(); }
    void SetUp() override {
        if (SDL_NumJoysticks() > 0)
            GTEST_SKIP() << "a real controller has the first port";
        start();
        keyboard_mouse::start();
    }

    // A controller's number stays when others come and go.
    static SDL_JoystickID plugIn() {
        const i32 device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER,
                                                     SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
        EXPECT_GE(device, 0) << SDL_GetError();
        follow();
        return SDL_JoystickGetDeviceInstanceID(device);
    }
    static void pull(SDL_JoystickID id) {
        for (i32 i = 0; i < SDL_NumJoysticks(); i++)
            if (SDL_JoystickGetDeviceInstanceID(i) == id)
                SDL_JoystickDetachVirtual(i);
        follow();
    }
    static void press(SDL_JoystickID id, SDL_GameControllerButton button, bool isDown = true) {
        SDL_JoystickSetVirtualButton(SDL_JoystickFromInstanceID(id), button, isDown);
        follow();
    }
    static void move(SDL_JoystickID id, SDL_GameControllerAxis axis, i16 value) {
        SDL_JoystickSetVirtualAxis(SDL_JoystickFromInstanceID(id), axis, value);
        follow();
    }

    static void strike(SDL_Scancode key) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.scancode = key;
        SDL_PushEvent(&event);
        follow();
    }

    // Does the work of the window's thread.
    static void follow() {
        for (SDL_Event event; SDL_PollEvent(&event);)
            handle(event);
        update();
    }
};

TEST_F(HostControllers, TakeThePortsInTheirOrderAndFurtherOnesWait) {
    const SDL_JoystickID first = plugIn();
    EXPECT_FALSE(held(1).plugged);
    const SDL_JoystickID second = plugIn(), third = plugIn();
    press(first, SDL_CONTROLLER_BUTTON_A);
    press(second, SDL_CONTROLLER_BUTTON_B);
    EXPECT_EQ(held(0).pressure[Cross], 255);
    EXPECT_EQ(held(1).pressure[Circle], 255);

    pull(first);
    press(third, SDL_CONTROLLER_BUTTON_Y);
    EXPECT_EQ(held(0).pressure[Cross], 0);
    EXPECT_EQ(held(0).pressure[Triangle], 255);
    EXPECT_EQ(held(1).pressure[Circle], 255);

    pull(second);
    pull(third);
    EXPECT_FALSE(held(0).plugged) << "the game pauses";
    strike(SDL_SCANCODE_X);
    EXPECT_TRUE(held(0).plugged) << "the keyboard takes over";
    EXPECT_FALSE(held(1).plugged);
}

TEST_F(HostControllers, LeaveTheCarToWhoeverDrivesWithTheKeyboardAlone) {
    testing::set(settings::Key::Keyboard, "pad2");
    start();
    const SDL_JoystickID pad = plugIn();
    strike(SDL_SCANCODE_X);
    EXPECT_EQ(held(0).pressure[Cross], 255);
    press(pad, SDL_CONTROLLER_BUTTON_B);
    EXPECT_EQ(held(0).pressure[Circle], 0);
    EXPECT_EQ(held(1).pressure[Circle], 255) << "two can play";
}

TEST_F(HostControllers, LeaveTheSecondPlayerTheKeyboard) {
    testing::set(settings::Key::Keyboard, "pad2");
    const SDL_JoystickID pad = plugIn();
    start();
    for (const bool isPulled : {false, true}) {
        if (isPulled)
            pull(pad);
        strike(SDL_SCANCODE_X);
        EXPECT_EQ(held(1).pressure[Cross], 255);
        EXPECT_EQ(held(0).plugged, !isPulled) << "the first player's controller";
    }
    plugIn();
    EXPECT_TRUE(held(0).plugged);
    pull(plugIn());
    EXPECT_TRUE(held(1).plugged) << "another controller came and went";
}

TEST_F(HostControllers, ATapBetweenTwoLooksCountsOnce) {
    testing::set(settings::Key::Clock, "stepped");
    const SDL_JoystickID pad = plugIn();
    const auto tap = [&] {
        press(pad, SDL_CONTROLLER_BUTTON_A);
        press(pad, SDL_CONTROLLER_BUTTON_A, false);
    };
    const auto isSeen = [] { return look(0).pressure[Cross] > 0; };
    isSeen();
    tap();
    EXPECT_TRUE(isSeen());
    EXPECT_FALSE(isSeen());

    press(pad, SDL_CONTROLLER_BUTTON_A);
    EXPECT_TRUE(isSeen());
    press(pad, SDL_CONTROLLER_BUTTON_A, false);
    EXPECT_FALSE(isSeen()) << "it was seen";

    tap();
    testing::addTime(1'000'000);
    EXPECT_FALSE(isSeen()) << "what was pressed while a race was loaded";
}

TEST_F(HostControllers, AKeyThatHasNoPlaceOnTheKeyboardPressesNothing) {
    const auto pressuresAfter = [](SDL_Scancode key) {
        strike(key);
        const Held now = held(0);
        return std::accumulate(std::begin(now.pressure), std::end(now.pressure), 0);
    };
    EXPECT_EQ(pressuresAfter(SDL_SCANCODE_X), 255);
    EXPECT_EQ(pressuresAfter(SDL_SCANCODE_UNKNOWN), 0);
}

TEST(KeysOfButtons, AreNamedInTheOrderOfTheirSetting) {
    testing::set(settings::Key::KeySquare, "C");
    testing::set(settings::Key::KeyCross, "Ctrl");
    EXPECT_EQ(pads::keyOf("square", 0), "C");
    EXPECT_EQ(pads::keyOf("cross", 0), "X") << "no key has that name";
    EXPECT_EQ(pads::keyOf("triangle", 0), "S");
    EXPECT_EQ(pads::keyOf("triangle", 1), "Escape");
    for (const char* button : {"square", "no such button"})
        EXPECT_EQ(pads::keyOf(button, 1), "");
}

TEST_F(HostControllers, LeaveWheelsToTheirSockets) {
    testing::set(settings::Key::Wheel, "virtual");
    EXPECT_EQ(SDL_GameControllerFromInstanceID(plugIn()), nullptr);
}

TEST_F(HostControllers, LetTheSmallAndTheLargeMotorBeFelt) {
    static u16 low, high;
    SDL_VirtualJoystickDesc pad{};
    pad.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    pad.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
    pad.naxes = SDL_CONTROLLER_AXIS_MAX;
    pad.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
    pad.Rumble = [](void*, u16 lowFrequency, u16 highFrequency) {
        low = lowFrequency;
        high = highFrequency;
        return 0;
    };
    ASSERT_GE(SDL_JoystickAttachVirtualEx(&pad), 0) << SDL_GetError();
    follow();
    rumble(0, true, 128);
    follow();
    EXPECT_EQ(low, 128 * 257) << "the large one";
    EXPECT_EQ(high, 65535);
}

TEST_F(HostControllers, SticksAndTriggersAreAnalogue) {
    const SDL_JoystickID pad = plugIn();
    move(pad, SDL_CONTROLLER_AXIS_LEFTX, -32768);
    move(pad, SDL_CONTROLLER_AXIS_RIGHTY, 32767);
    EXPECT_EQ(held(0).stick[LeftX], 0);
    EXPECT_EQ(held(0).stick[LeftY], stickCentre);
    EXPECT_EQ(held(0).stick[RightY], 255);

    const struct { i32 way, pressure; } cases[] = {{29, 0}, {30, 30}, {255, 255}};
    for (const auto& [way, pressure] : cases) {
        move(pad, SDL_CONTROLLER_AXIS_TRIGGERRIGHT, i16(way * 257 - 32768));
        EXPECT_EQ(held(0).pressure[R2], pressure);
    }
}

}  // namespace
}  // namespace platform::controllers
