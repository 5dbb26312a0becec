#pragma once

#include "platform/types.h"

namespace platform::vif1 {

// How vectors are written into the vector unit's memory.
struct UnpackSetup {
    u32 cycle = 0, write = 0;  // of each `cycle` quadwords, the first `write` are written
    u32 mask = 0;
    u32 row[4] = {}, column[4] = {};
};

// Executes an UNPACK code; its address is relative to `start`.
void unpack(const UnpackSetup& setup, u32 code, const u32* data, Quadword (&memory)[1024], u32 start);

}  // namespace platform::vif1
