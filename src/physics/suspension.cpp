#include "physics/car_dynamics.h"

namespace corvanta {

void CarDynamics::SetPreloads() {}
void CarDynamics::Suspend(f32, WheelSteps&) {}
void CarDynamics::SupportHull(f32, const WheelSteps&) {}

}  // namespace corvanta
