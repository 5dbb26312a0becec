#pragma once

#include <algorithm>

#include "core/maths/easing.h"
#include "core/maths/trigonometry.h"

namespace corvanta::samplegen {

using corvanta::smoothStep;

// Goes from 0 to 1 while x goes from one place to the other, without a kink.
inline f32 smoothStep(f32 from, f32 to, f32 x) { return smoothStep((x - from) / (to - from)); }

}  // namespace corvanta::samplegen
