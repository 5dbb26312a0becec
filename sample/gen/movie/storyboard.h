#pragma once

#include "core/maths/vector.h"

// What happens when in the intro: a car runs through a lit tunnel. Times are seconds. Places are metres from
// the ground under the car, which points along z.
namespace corvanta::samplegen::intro {

constexpr int width = 512, height = 448;
constexpr f32 duration = 8;
constexpr f32 carSpeed = 42;  // m/s

constexpr f32 passTime = 1.75f;  // the car passes the first camera
constexpr f32 closeTime = 2.4f;  // the second rides beside it
constexpr f32 finalTime = 4.4f;  // the third draws back in front of it
constexpr f32 titleTime = 5.6f;  // the title lands
constexpr f32 fadeOutTime = 7.3f;

struct Shot {
    v4f from, at;
    f32 viewHeight;        // one metre away
    f32 roll = 0;          // radians
    f32 speed = carSpeed;  // of the camera through the tunnel
};
Shot shotAt(f32 time);

}  // namespace corvanta::samplegen::intro
