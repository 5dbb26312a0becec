#pragma once

#include "platform/types.h"

// The read-out circuit: what it shows goes to the window and to the recorders.
namespace platform::display {

struct Readout {
    u64 pmode, smode2, dispfb1, display1, dispfb2, display2, bgcolor;
};

void reset(i32 outputMode, bool interlaced, bool frameRead);  // 2 NTSC, 3 PAL, 0x50 progressive
Readout defaultReadout(i32 width, i32 height, i32 format);
void show(const Readout& readout);  // takes the picture at once

inline i32 openTextConsole() { return 0; }  // nothing draws into it
inline void closeTextConsole(i32) {}

}  // namespace platform::display
