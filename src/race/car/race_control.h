#pragma once

namespace corvanta {

class CarLogic;

// Once a step for each car: works out its status word from what happens around it, hands out penalties and
// takes it out of the race when it can't go on.
void UpdateRaceControl(CarLogic& car);

}  // namespace corvanta
