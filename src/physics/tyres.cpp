#include "physics/car_dynamics.h"

namespace corvanta {

void CarDynamics::RollWheels(f32, const WheelSteps&) {}
void CarDynamics::WearTyres(f32) {}

}  // namespace corvanta
