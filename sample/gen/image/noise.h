#pragma once

#include "platform/types.h"

namespace corvanta::samplegen {

// Smooth random heights, 0 to 1, over a square of side 1 that repeats itself. Each octave is twice as fine
// and half as strong as the one before; the first has so many cells along a side.
f32 noise(f32 x, f32 y, int cells, int octaves, u32 seed);

}  // namespace corvanta::samplegen
