#pragma once

#include "platform/host/picture.h"

namespace platform::recorder {

// Writes it as 000001.png and so on, when the settings ask for it. A background thread does the work.
void record(const Picture& picture);

}  // namespace platform::recorder
