#pragma once

#include "platform/types.h"

namespace corvanta {

// One generator for the whole program; every run draws the same sequence. Not locked.
u32 RandomU32();
f32 RandomFloat();  // at least 0, below 1
inline f32 RandomSigned() { return 2 * RandomFloat() - 1; }

}  // namespace corvanta
