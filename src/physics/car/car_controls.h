#pragma once

#include "platform/types.h"

namespace corvanta {

// What the driver does in this game step, and what he has set. The settings outlive the step.
struct CarControls {
    f32 throttle = 0;     // 0 to 1
    f32 brake = 0;        // 0 to 1
    f32 steering = 0;     // -1 left to 1 right
    bool gearUp = false;  // newly pressed
    bool gearDown = false;

    u32 automaticGears = 1;
    i32 antiLock = 1;  // 0 off, 1 to 3
};

}  // namespace corvanta
