#pragma once

#include "platform/types.h"

namespace corvanta {

// How a car is driven in one step, by a player, the AI or a recording.
struct CarControlBlock {
    enum Buttons : u32 {
        GearUp = 0x1,
        GearDown = 0x2,
        ByAI = 0x80000,  // the mark of the AI's blocks
    };

    u8 throttle = 0;   // 0 to 127
    u8 brake = 0;      // 0 to 127
    i16 steering = 0;  // -15000 left to 15000 right
    u32 buttons = 0;
};
static_assert(sizeof(CarControlBlock) == 8);

}  // namespace corvanta
