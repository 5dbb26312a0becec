#pragma once

#include <string>
#include <vector>

#include "database/geometry/sod_mesh.h"
#include "sample/gen/circuit/circuit.h"

namespace corvanta::samplegen {

// Ground as the game's ".sod" files hold it.
struct GroundMesh {
    std::vector<SodTriangle> triangles;
    std::vector<v4f> vertices;
    std::vector<v4f> planes;

    // Takes the corners anticlockwise, seen from above. A triangle without area is left out.
    void add(int a, int b, int c, u8 surface, u8 shade);
    void linkNeighbours();  // once all triangles are there
    std::string file() const;
};

int groundRowsOf(const Circuit& circuit);  // evenly spaced round the lap

// All that lies between the barriers.
GroundMesh groundOf(const Circuit& circuit);

}  // namespace corvanta::samplegen
