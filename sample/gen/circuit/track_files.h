#pragma once

#include "sample/gen/circuit/track_plan.h"

namespace corvanta::samplegen {

// Writes all files of the track, except its ground.
void writeTrackFiles(const TrackPlan& plan, const std::string& stem);

}  // namespace corvanta::samplegen
