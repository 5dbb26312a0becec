#pragma once

#include "platform/types.h"

namespace corvanta {

// True when the game's time has leapt since the last frame, because steps passed without a picture. Trails
// must end there, and not join the two places.
constexpr bool isTimeLeap(f32 secondsSinceLastFrame) { return secondsSinceLastFrame > 0.5f; }

}  // namespace corvanta
