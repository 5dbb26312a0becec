#pragma once

#include "platform/types.h"

namespace corvanta {

// Steps without a picture make the game's time leap from one frame to the next. No trail joins the two ends.
constexpr bool isTimeLeap(f32 secondsSinceLastFrame) { return secondsSinceLastFrame > 0.5f; }

}  // namespace corvanta
