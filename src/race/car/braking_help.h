#pragma once

#include "physics/car/car_control_block.h"

namespace corvanta {

class CarLogic;

// The option "BrakeAssistant": a player's controls, with the brake in place of the throttle while his car is
// too fast for a bend, and no more throttle than his rear wheels can bear.
CarControlBlock WithBrakingHelp(const CarLogic& car, CarControlBlock controls);

}  // namespace corvanta
