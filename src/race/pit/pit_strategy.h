#pragma once

#include "platform/types.h"

namespace corvanta {

enum TyreType : i32 { DryTyres, IntermediateTyres, WetTyres };

constexpr i32 reserveLaps = 2;  // a car is fuelled for this many more than it will drive

// When a car will stop in a race, and its fuel for each stint.
struct PitStrategy {
    static constexpr int maxStops = 4;

    bool IsStopDue(i32 stop, i32 lap) const { return stop < stopCount && stopLaps[stop] <= lap; }

    u32 unusedA = 0;
    i32 stopCount = 0;
    i32 stopLaps[maxStops] = {};       // it stops at the end of these, counted from 1
    f32 stintFuel[maxStops + 1] = {};  // litres
    u32 unusedB = 0;
};
static_assert(sizeof(PitStrategy) == 48);

}  // namespace corvanta
