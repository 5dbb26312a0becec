#pragma once

#include <string>

#include "sample/gen/circuit/track_plan.h"

namespace corvanta::samplegen {

// A circuit from above, north up, as a PNG: ground, pits, the racing line, bends with their speeds in km/h,
// stations, what surrounds it, and the heights below.
void drawPlan(const TrackPlan& plan, const std::string& file);

}  // namespace corvanta::samplegen
