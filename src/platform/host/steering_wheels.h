#pragma once

#include "platform/types.h"

union SDL_Event;

// The host's steering wheels on the console's sockets, for the window's thread.
namespace platform::steering_wheels {

bool isWheel(i32 joystick);  // by its place in the host's list; it is no pad then
void handle(const SDL_Event& event);
void update();
void release();  // the program ends: the wheels have their own springs back

}  // namespace platform::steering_wheels
