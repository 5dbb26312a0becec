#pragma once

#include <vector>

#include "platform/types.h"

namespace corvanta {

struct MeshVertex {
    f32 position[3];
    f32 normal[3];
    f32 texCoords[2];
    u8 colour[4];  // 128 is full intensity
};

// The triangles of a mesh packet, as lists of three corners.
struct MeshTriangles {
    std::vector<MeshVertex> vertices;
    std::vector<u32> indices;
    bool blended = false;

    void Add(const void* packet, bool withNormals);
};

}  // namespace corvanta
