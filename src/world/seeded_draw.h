#pragma once

#include "platform/types.h"

namespace corvanta {

// The seed of the running race; null when there is none. Whoever saves a race saves the word.
extern u32* g_currentSeed;

// At least 0, below 1. Every random choice that changes a race is drawn here: from the same seed on,
// the same race follows. Main thread only.
f32 SeededDraw();

}  // namespace corvanta
