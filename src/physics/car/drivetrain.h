#pragma once

#include "platform/types.h"

namespace corvanta {

// Engine, clutch and gearbox, with the pedals that drive them.
struct DrivetrainState {
    // Saved.
    i32 nextGear = 1;     // of the running change
    f32 changeTime = 0;   // left of it, s
    f32 sinceChange = 0;  // since the last one began, s
    f32 reverseTime = 0;  // for so long the AI's brake pedal has asked for reverse, s

    // The driver's pedals as they act: the brake drives a car in reverse.
    f32 throttle = 0;
    f32 brake = 0;

    f32 demand = 0;  // the throttle that the engine takes from it, 0 while nothing is driven
    f32 work = 0;    // J, at the crank, in this game step
};

}  // namespace corvanta
