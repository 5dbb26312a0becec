#include "physics/car_dynamics.h"

namespace corvanta {

void CarDynamics::ReadWeather() {}
void CarDynamics::FindGround(WheelSteps&) {}

}  // namespace corvanta
