#pragma once

#include <atomic>
#include <cstring>

#include "platform/settings.h"

namespace platform::graphics {

// True when nobody watches the frames: chains are followed and checked, but no program of the vector unit
// runs, no pixel is drawn and no picture taken.
inline constinit std::atomic<bool> blind = false;

inline void readBlindSetting() { blind = std::strcmp(settings::text(settings::Key::Video), "blind") == 0; }

}  // namespace platform::graphics
