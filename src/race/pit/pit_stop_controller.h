#pragma once

#include "race/car/car_logic_state.h"

namespace corvanta {

class CarLogic;

// Brings a car from the track into its box or garage and back. The AI drives it there: the controller chooses
// the line, the state and the moment. All that it remembers of a car is in the car's `pit`.
class PitStopController {
public:
    static void Update(CarLogic& car);  // once a step

    static void SetState(CarLogic& car, PitStopState state);
    static void OnRequestButton(CarLogic& car);

    // For callers that put the car somewhere else.
    static void Cancel(CarLogic& car);                     // no request, no sequence, released
    static void Park(CarLogic& car, int garageLinePoint);  // it stands in its garage
    static void StartDriveOut(CarLogic& car);              // it follows the pit line to its end
};

}  // namespace corvanta
