#pragma once

#include "platform/gfx/gs_state.h"

namespace platform::gs {

const DrawState& drawState();  // as the registers stand now

}  // namespace platform::gs
