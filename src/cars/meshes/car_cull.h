#pragma once

#include <span>

#include "cars/meshes/car_batch.h"
#include "cars/meshes/car_mesh_instance.h"

namespace corvanta {

struct FrustumPlane;

// One draw list of cars, as seen by one view.
struct CarCullPass {
    std::span<CarDrawSet* const> sets;
    CarModelRole role;
    const FrustumPlane* planes;  // of the view
    v4f eyePosition;
    f32 lodScale;                 // for squared distances
    std::span<CarBatch> batches;  // by LodPart::material
};

// Adds the packets of all pieces in view to their batches, each piece at the level that its distance asks
// for, and notes in each set whether it was seen.
void CullMeshInstances(const CarCullPass& pass);

}  // namespace corvanta
