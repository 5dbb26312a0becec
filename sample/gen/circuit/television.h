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

// A camera of the circuit's tv.txt, which explains them.
struct TelevisionCamera {
    // The horizon is in the picture of a camera that is no higher than 3/10 of what it frames.
    static constexpr f64 usualHeight = 3.6, usualWidth = 16;  // m

    std::string name;
    f64 from;  // the station at which it takes over from the one before
    Spot place;
    f64 height = usualHeight, width = usualWidth;  // m; above the road, and framed round the car
    f64 rail = 0, roll = 0;                        // m, radians
    bool group = false, soft = false;
};

// In the order of the lap. A circuit without a tv.txt gets them where its bends ask for them.
std::vector<TelevisionCamera> televisionCameras(const TrackPlan& plan);

// The bytes of the circuit's ".cam" file. Throws when a camera is too far from its stretch.
std::string tracksideCameraFile(const TrackPlan& plan);

}  // namespace corvanta::samplegen
