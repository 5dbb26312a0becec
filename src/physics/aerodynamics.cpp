#include "physics/car_dynamics.h"

namespace corvanta {

void CarDynamics::FindSlipstream(std::span<CarDynamics* const>) {}
void CarDynamics::ApplyAerodynamics() {}

}  // namespace corvanta
