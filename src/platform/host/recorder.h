#pragma once

#include "platform/host/picture.h"

namespace platform::recorder {

// Writes the picture into a numbered file (000001.png), if the settings ask for it. A background thread does
// the work.
void record(const Picture& picture);

}  // namespace platform::recorder
