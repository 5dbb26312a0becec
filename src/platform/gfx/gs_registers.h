#pragma once

#include "platform/gfx/draw_state.h"

namespace platform::gs {

void writeRegister(u32 path, u32 number, u64 value);
const DrawState& drawState();  // as the registers stand now

}  // namespace platform::gs
