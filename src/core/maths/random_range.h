#pragma once

#include "platform/numbers.h"

namespace corvanta {

// A random number from low to high, both included, for what is only seen or heard. The race itself never
// draws from this generator.
inline f32 RandomRange(f32 low, f32 high) {
    return low + (high - low) * f32(platform::nextRandom() & 0xFFF) / 4095;
}

}  // namespace corvanta
