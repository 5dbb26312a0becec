#pragma once

#include "sample/gen/circuit/track_plan.h"

namespace corvanta::samplegen {

// Says in plain words what is wrong with a circuit's bends, heights and pits. Returns the number of faults.
int printLayoutFaults(const TrackPlan& plan);

}  // namespace corvanta::samplegen
