#pragma once

#include <array>

#include "physics/rigid_body_state.h"

namespace corvanta {

// A car seen from above, from its centre of mass. This is one whose shape isn't known.
struct Footprint {
    f32 halfWidth = 0.9f;
    f32 front = 2.8f;
    f32 rear = -2.15f;
};

// How hard two bodies have met; 0 when they didn't.
struct Impact {
    f32 impulse = 0;  // N s
    f32 speed = 0;    // m/s, at which they approached
};

struct ContactState {
    std::array<i32, 4> triangles{-1, -1, -1, -1};  // under the corners of the car, saved
    Footprint footprint;                           // of what is on the car
    u32 hitParts = 0;                              // CarParts hit hard enough to break, in this game step
};

}  // namespace corvanta
