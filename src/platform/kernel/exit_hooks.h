#pragma once

// For devices that have something to finish before the process ends: a recorder its file, the
// sound device its callback.
namespace platform::system {

// Called by system::exit, the latest first, on the thread that ends the program. A hook must not
// wait for a thread that may itself end the program, nor for a game thread.
void atExit(void (*hook)());

}  // namespace platform::system
