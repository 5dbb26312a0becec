#include "physics/car_dynamics.h"

namespace corvanta {

void CarDynamics::ReadPedals(f32) {}
void CarDynamics::Drive(f32, WheelSteps&) {}
void CarDynamics::RunEngine(f32) {}

}  // namespace corvanta
