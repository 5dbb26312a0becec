#pragma once

#include "platform/types.h"

namespace corvanta {

// How much detail scenes show, 0 to 1: level 0 falls when frames come late, level 1 when they run long.
void LowerDetail(int level);  // to 0, at once
void RaiseDetail(int level);  // by a step
f32 GetDetail(int level);     // 3 gives the lower of the two

}  // namespace corvanta
