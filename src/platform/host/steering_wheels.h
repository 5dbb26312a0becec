#pragma once

#include "platform/types.h"

union SDL_Event;

// The host's steering wheels on the console's sockets, for the window's thread.
namespace platform::steering_wheels {

bool isWheel(i32 joystick);  // by its place in the host's list; a wheel is no pad
void handle(const SDL_Event& event);
void update();
void release();  // at the program's end: gives the wheels their own springs back

}  // namespace platform::steering_wheels
