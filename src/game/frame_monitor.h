#pragma once

#include "platform/types.h"

namespace corvanta {

// Paces a race's frames to the display. Detail is shed at once when they run long or come late, and comes
// back by degrees.
class FrameMonitor {
public:
    void JudgeProcessorTime();  // when the frame is finished
    void AwaitDisplay();        // then: until the vertical blank, unless the frame is late

private:
    u32 lastFrameEnd = 0;   // count of vertical blanks
    int frameOutCount = 0;  // late frames in a row
};

}  // namespace corvanta
