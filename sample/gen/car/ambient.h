#pragma once

#include <vector>

#include "sample/gen/car/mesh.h"

namespace corvanta::samplegen {

// Sets the light of all vertices: less where other surfaces of the car are near, as in folds.
void dimFolds(Mesh& mesh, const std::vector<Mesh>& car);

}  // namespace corvanta::samplegen
