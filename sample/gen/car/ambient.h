#pragma once

#include <vector>

#include "sample/gen/car/mesh.h"

namespace corvanta::samplegen {

// Sets the light of all vertices: less where other surfaces of the car are near, as in folds.
void dimFolds(Mesh& mesh, const std::vector<Mesh>& car);

// The sky lights a car from above. The game's own lights saturate on most of it, and would leave it flat.
void lightFromAbove(Mesh& mesh);

// Wings have their corners only in folds, and their writing faces down: they would be far too dark.
void lightenWing(Mesh& wing);

}  // namespace corvanta::samplegen
