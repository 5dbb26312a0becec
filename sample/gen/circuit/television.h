#pragma once

#include <string>
#include <vector>

#include "sample/gen/circuit/track_plan.h"

namespace corvanta::samplegen {

struct NamedPath {
    std::string name;
    std::vector<v4f> points;
    bool local = false;
};
std::string pathSetBytes(const std::string& name,
                         const std::vector<NamedPath>& paths);  // as SplinePathSet reads them

// The bytes of the circuit's ".cam" file, from tables/tv.txt. Throws when a camera is too far from its
// stretch.
std::string tracksideCameraFile(const TrackPlan& plan);

}  // namespace corvanta::samplegen
