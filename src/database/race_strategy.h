#pragma once

#include "core/records/record.h"

namespace corvanta {

struct StrategyPlan {
    i32 count = 0;      // stops
    i32 laps[10] = {};  // on which the stops are made
};

// The pit stops that suit a track with one load of fuel.
struct RaceStrategy : TypedRecord {
    RaceStrategy(StringRef track, f32 fuel);  // fuel: a share of the full tank

    i32 MaxStops = 0;
    i32 DefaultStops = 0;   // index of a plan; -1 when the file names none
    StrategyPlan plans[4];  // with 1 to 4 stops
};

}  // namespace corvanta
