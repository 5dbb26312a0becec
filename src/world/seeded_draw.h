#pragma once

#include "platform/types.h"

namespace corvanta {

// At least 0, below 1. Every random choice that changes a race is drawn here: the same seed gives the same
// race. The seed is the one that ComponentRegistry knows. Main thread only.
f32 SeededDraw();

}  // namespace corvanta
