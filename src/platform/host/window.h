#pragma once

#include "platform/host/picture.h"

// The window and the thread behind it, which alone talks to the desktop.
namespace platform::window {

// Starts the thread, once, and waits until it knows the controllers. False when the settings want no window;
// where none can be opened, the program ends.
bool open();
void show(const Picture& picture);  // never waits; pictures that come too fast are dropped

}  // namespace platform::window
