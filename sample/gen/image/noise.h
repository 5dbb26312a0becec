#pragma once

#include "platform/types.h"

namespace corvanta::samplegen {

// Smooth random heights, 0 to 1, over a square of side 1 that repeats itself. The first octave has `cells`
// cells along a side; each further one is twice as fine and half as strong.
f32 noise(f32 x, f32 y, int cells, int octaves, u32 seed);

}  // namespace corvanta::samplegen
