#pragma once

#include "platform/types.h"

// The sound driver, "audio.irx". With a sound device, the device's callback runs the mixer; without one, the
// mixer catches up with the clock whenever something is about to change.
namespace platform::sound {

u32 runCommands(u32 address, u32 bytes);  // a buffer in the I/O processor's memory; returns the reply word

}  // namespace platform::sound
