#pragma once

#include "platform/types.h"

// Time, vertical blanks and scan lines, from the host's clock or, stepped, from the game's waits.
namespace platform::clock {

enum class Standard { Pal, Ntsc, Progressive };

u64 microseconds();  // since the first use
u32 vblankCount();
void waitVBlank();  // always until the next vertical blank starts
u32 field();        // 0 or 1, changes with each vertical blank
u32 scanLines();    // free-running line counter
void setStandard(Standard standard);
bool isStepped();

}  // namespace platform::clock
