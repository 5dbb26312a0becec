#pragma once

// For devices that have something to finish before the process ends: a recorder its file, the
// sound device its callback.
namespace platform::system {

// Called by system::exit, the latest first, on the thread that ends the program. A hook must not wait without
// a time limit for a thread that may itself end the program, as any game thread may.
void atExit(void (*hook)());

}  // namespace platform::system
