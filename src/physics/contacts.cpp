#include "physics/car_dynamics.h"

namespace corvanta {

void CarDynamics::TouchWalls() {}
void CarDynamics::TouchCar(CarDynamics&) {}
void CarDynamics::TouchPiece(LooseBody&) {}

}  // namespace corvanta
