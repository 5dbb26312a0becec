#pragma once

#include <functional>
#include <string>

#include "sample/gen/scenery/scene.h"

namespace corvanta::samplegen::park {

// The bytes of a scene's ".trd" file. Clusters are squares of the map; they are small where cameras come
// close, as told by a place's distance from the road.
std::string landscapeFile(const Scene& scene, const std::function<f32(v4f)>& distanceFromRoad);

}  // namespace corvanta::samplegen::park
