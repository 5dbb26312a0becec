#pragma once

#include "platform/host/picture.h"

// The window and the thread behind it, which alone talks to the desktop.
namespace platform::window {

bool open();                        // starts the thread, once; false when the settings want no window
void awaitDevices();                // until the thread has looked once which controllers there are
void show(const Picture& picture);  // never waits; pictures that come too fast are dropped

}  // namespace platform::window
