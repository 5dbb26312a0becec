#include "physics/car_dynamics.h"

namespace corvanta {

void CarDynamics::TakeDamage() {}
void CarDynamics::FitPieces() {}
void CarDynamics::DetachPieces(u32) {}
void CarDynamics::AttachPieces(u32) {}
void CarDynamics::ResetDamageAndTyres() {}

}  // namespace corvanta
