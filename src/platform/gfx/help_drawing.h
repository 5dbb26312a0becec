#pragma once

#include "platform/types.h"

namespace platform::graphics {

// For a thread that waits for something else: draws until the last chain is drawn or the time is up.
void helpDrawing(u64 microseconds);

}  // namespace platform::graphics
