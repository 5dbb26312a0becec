#pragma once

#include <array>

#include "physics/car/car_dynamics_state.h"

namespace corvanta {

constexpr f32 megajoulesPerJoule = 0.000001f;

// What the stages of one sub-step find out about a wheel for the stages that follow. In the world's axes;
// nothing of it outlives the sub-step.
struct WheelStep {
    // Steering and engine.
    f32 steer = 0;         // angle to the right
    f32 driveTorque = 0;   // N m
    f32 driveInertia = 0;  // kg m2, of what turns with the wheel

    // Ground.
    v4f mount;   // of the suspension, on the body
    v4f ground;  // the point under the mount, with the surface's bumps
    v4f normal{0, 1, 0, 0};
    f32 gripLong = 1;  // factors by surface and weather
    f32 gripLat = 1;
    f32 drag = 0;  // of the surface, as a share of the load

    // Suspension.
    f32 load = 0;  // N, 0 in the air
    v4f contact;   // where the tyre touches the ground
};
using WheelSteps = std::array<WheelStep, wheelCount>;

}  // namespace corvanta
