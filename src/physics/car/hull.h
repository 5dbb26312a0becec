#pragma once

#include "physics/car/wheel_step.h"
#include "physics/rigid_body.h"

namespace corvanta {

// Holds the hull up on the ground when wheels are missing or the car lies on its side. `floorHeight` is in
// the body's frame.
void supportHull(f32 floorHeight, const WheelSteps& wheels, RigidBody& body, CarDynamicsState& car, f32 h);

}  // namespace corvanta
