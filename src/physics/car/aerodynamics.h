#pragma once

#include "platform/types.h"

namespace corvanta {

struct AeroState {
    f32 slipstream = 0;  // 0 in free air to 1 close behind another car
};

}  // namespace corvanta
