#pragma once

#include <SDL_haptic.h>

#include "platform/wheels.h"

namespace platform {

// A force of the console's wheels as one of the host's.
SDL_HapticEffect hapticEffect(const wheels::ForceEffect& force);

}  // namespace platform
