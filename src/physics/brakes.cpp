#include "physics/car_dynamics.h"

namespace corvanta {

void CarDynamics::Steer(f32, WheelSteps&) {}
void CarDynamics::Brake(WheelSteps&) {}
void CarDynamics::WearBrakes(f32) {}

}  // namespace corvanta
