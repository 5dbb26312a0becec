#pragma once

#include "platform/types.h"

namespace platform::graphics {

// For who waits for something else: until the last chain is drawn, but at most so long.
void helpDrawing(u64 microseconds);

}  // namespace platform::graphics
