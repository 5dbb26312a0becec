#pragma once

#include <vector>

#include "sample/gen/car/mesh.h"

namespace corvanta::samplegen {

// Joins triangles into strips, the longest first.
std::vector<std::vector<Vertex>> makeStrips(const std::vector<Triangle>& triangles, size_t maxVertices);

}  // namespace corvanta::samplegen
