#pragma once

#include "platform/types.h"

namespace corvanta {

constexpr f32 pi = 3.14159274f;

// The game's own functions, off by up to 4.2e-4; physics, cameras and scripts rely on their values.
f32 sinf(f32 angle);
f32 cosf(f32 angle);
f32 atanPoly(f32 t);  // pi/4 + atan(t), t in -1 .. 1
f32 atan2f(f32 y, f32 x);
f32 acosf(f32 x);

}  // namespace corvanta
