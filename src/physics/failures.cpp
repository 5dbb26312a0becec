#include "physics/car_dynamics.h"

namespace corvanta {

void CarDynamics::StrikeFailures(f32) {}
void CarDynamics::ApplyFailure(u32) {}
void CarDynamics::RepairFailures() {}
void CarDynamics::SetAids(u32) {}
void CarDynamics::SetAidLevel(f32) {}

}  // namespace corvanta
