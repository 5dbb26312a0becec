#pragma once

#include "race/car/car_logic_state.h"

namespace corvanta {

class CarLogic;

// Brings a car from the track into its box or garage and back. The AI drives it there: the controller chooses
// the line, the state and the moment. All that it knows of a car stands in the car's `pit`.
class PitStopController {
public:
    static void Update(CarLogic& car);  // once a step

    static void SetState(CarLogic& car, PitStopState state);
    static void OnRequestButton(CarLogic& car);
    static void Cancel(
        CarLogic& car);  // for whoever puts the car elsewhere: no request, no sequence, released
};

}  // namespace corvanta
