#pragma once

#include "physics/car/wheel_step.h"

namespace corvanta {

struct SteeringModel;

// Turns the front wheels towards the steering that the driver wants, -1 to 1. A broken suspension bends its
// wheel outwards.
void steer(const SteeringModel& model, f32 wanted, f32 forwardSpeed, CarDynamicsState& car, f32 h,
           WheelSteps& wheels);

}  // namespace corvanta
