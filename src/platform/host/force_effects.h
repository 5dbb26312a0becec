#pragma once

#include <SDL_haptic.h>

#include "platform/wheels.h"

namespace platform {

// Translates a force of the console's wheels into one of the host's.
SDL_HapticEffect hapticEffect(const wheels::ForceEffect& force);

}  // namespace platform
