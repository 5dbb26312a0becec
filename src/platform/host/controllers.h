#pragma once

#include "platform/types.h"

union SDL_Event;

// The host's game controllers and its keyboard, as the console's two pads.
namespace platform::controllers {

// In the order in which a pad reports its buttons.
enum Button {
    Select,
    L3,
    R3,
    Start,
    Up,
    Right,
    Down,
    Left,
    L2,
    R2,
    L1,
    R1,
    Triangle,
    Circle,
    Cross,
    Square,
    buttonCount
};
enum Stick { RightX, RightY, LeftX, LeftY, stickCount };
constexpr u8 stickCentre = 128;

struct Held {
    bool plugged = false;
    u8 pressure[buttonCount] = {};  // 0 is released
    u8 stick[stickCount] = {stickCentre, stickCentre, stickCentre, stickCentre};
};

// What two devices on one port do together: the stronger one counts, for each button and each stick.
Held join(const Held& a, const Held& b);

Held held(i32 port);
Held look(i32 port);  // the same once a frame, with what was pressed and let go since the last look
void rumble(i32 port, bool smallMotor, u8 largeMotor);  // for half a second, unless it is asked again

// For the window's thread.
void start();
void handle(const SDL_Event& event);
void update();

}  // namespace platform::controllers
