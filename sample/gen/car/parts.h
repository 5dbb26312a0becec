#pragma once

#include "sample/gen/car/hull.h"
#include "sample/gen/car/solids.h"

// The parts of the car, and what belongs to the body beside its hulls.
namespace corvanta::samplegen {

inline const Look carbon{Material::Carbon}, dark{Material::Dark};

Mesh makeNose(const Hull& monocoque, bool fine);
Mesh makeFrontWing(bool fine);
Mesh makeRearWing(bool fine);

void addFloor(Mesh& body, bool fine);
void addDetails(Mesh& body, bool fine);
void addSuspension(Mesh& body, bool fine);

}  // namespace corvanta::samplegen
