#pragma once

#include <algorithm>

#include "core/maths/trigonometry.h"

namespace corvanta::samplegen {

// From 0 to 1 while x goes from one place to the other, without a kink.
inline f32 smoothStep(f32 from, f32 to, f32 x) {
    const f32 t = std::clamp((x - from) / (to - from), 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

}  // namespace corvanta::samplegen
