#pragma once

#include "platform/host_heap.h"
#include "platform/types.h"

namespace platform {

// What the display shows at one moment.
struct Picture {
    u32 number = 0;  // counted over all that were shown, from 1
    u32 width = 0, height = 0;
    HostVector<u32> pixels;  // red in the low byte, then green and blue; the top byte has no meaning
    u32 background = 0;      // shows where the picture was moved away
    i32 moveX = 0, moveY = 0;
};

}  // namespace platform
