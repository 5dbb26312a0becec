#pragma once

#include <string>

#include "sample/gen/disc/manifest.h"

namespace corvanta::samplegen {

// Textures may not be too large, models must find theirs and have the triangles that tables/shapes.txt gives
// them. Prints the faults and returns their number.
int checkModels(const Manifest& manifest, const std::string& made);

}  // namespace corvanta::samplegen
