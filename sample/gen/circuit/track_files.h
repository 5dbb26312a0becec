#pragma once

#include "sample/gen/circuit/track_plan.h"

namespace corvanta::samplegen {

// All files of the track but its ground.
void writeTrackFiles(const TrackPlan& plan, const std::string& stem);

}  // namespace corvanta::samplegen
