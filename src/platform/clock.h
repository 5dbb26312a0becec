#pragma once

#include "platform/types.h"

// Time, vertical blanks and scan lines. They follow the host's clock or, with the stepped clock, the game's
// waits.
namespace platform::clock {

enum class Standard { Pal, Ntsc, Progressive };

u64 microseconds();  // since the first use
u32 vblankCount();
void waitVBlank();  // until the next one starts, even during a vertical blank
u32 field();        // 0 or 1, changes with each vertical blank
u32 scanLines();    // free-running line counter
void setStandard(Standard standard);
bool isStepped();

}  // namespace platform::clock
