#pragma once

#include "platform/types.h"

namespace corvanta {

// Paces a race's frames to the display. Detail is dropped at once when frames take too long or come late, and
// returns by degrees.
class FrameMonitor {
public:
    void JudgeProcessorTime();  // when the frame is finished
    void AwaitDisplay();        // then waits for the vertical blank, unless the frame is late

private:
    u32 lastFrameEnd = 0;   // count of vertical blanks
    int frameOutCount = 0;  // late frames in a row
};

}  // namespace corvanta
