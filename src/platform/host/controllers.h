#pragma once

#include "platform/types.h"

union SDL_Event;

// The host's game controllers and its keyboard, as the console's two pads.
namespace platform::controllers {

// The buttons in the order in which a pad reports them, their names in scripts, and their places on SDL's
// controllers.
// clang-format off
#define PAD_BUTTONS(button) \
    button(Select,   "select",   BACK) \
    button(L3,       "l3",       LEFTSTICK) \
    button(R3,       "r3",       RIGHTSTICK) \
    button(Start,    "start",    START) \
    button(Up,       "up",       DPAD_UP) \
    button(Right,    "right",    DPAD_RIGHT) \
    button(Down,     "down",     DPAD_DOWN) \
    button(Left,     "left",     DPAD_LEFT) \
    button(L2,       "l2",       INVALID) /* the triggers are axes */ \
    button(R2,       "r2",       INVALID) \
    button(L1,       "l1",       LEFTSHOULDER) \
    button(R1,       "r1",       RIGHTSHOULDER) \
    button(Triangle, "triangle", Y) \
    button(Circle,   "circle",   B) \
    button(Cross,    "cross",    A) \
    button(Square,   "square",   X)
// clang-format on

#define BUTTON(id, name, place) id,
enum Button { PAD_BUTTONS(BUTTON) };
#undef BUTTON
constexpr i32 buttonCount = Square + 1;
enum Stick { RightX, RightY, LeftX, LeftY, stickCount };
constexpr u8 stickCentre = 128;

struct Held {
    bool plugged = false;
    u8 pressure[buttonCount] = {};  // 0 is released
    u8 stick[stickCount] = {stickCentre, stickCentre, stickCentre, stickCentre};
};

// Merges two devices on one port: the stronger one counts, for each button and each stick.
Held join(const Held& a, const Held& b);

Held held(i32 port);
Held look(i32 port);  // for one call a frame: held, or pressed and let go since the last look
void rumble(i32 port, bool smallMotor, u8 largeMotor);  // for half a second, unless called again before

// For the window's thread.
void start();
void handle(const SDL_Event& event);
void update();

}  // namespace platform::controllers
