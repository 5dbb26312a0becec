#pragma once

#include "platform/types.h"

namespace platform::vif1 {

// How vectors are laid into the vector unit's memory.
struct UnpackSetup {
    u32 cycle = 0, write = 0;  // so many vectors in a row, from each so manyth quadword on
    u32 mask = 0;
    u32 row[4] = {}, column[4] = {};
};

// Executes an UNPACK code; its address counts from the start.
void unpack(const UnpackSetup& setup, u32 code, const u32* data, Quadword (&memory)[1024], u32 start);

}  // namespace platform::vif1
