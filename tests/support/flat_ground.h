#pragma once

#include <vector>

#include "tests/support/loaded_ground.h"

namespace corvanta {

// A level road between two walls.
class FlatGround : public LoadedGround {
public:
    struct Row {
        f32 z, left, right;
    };

    explicit FlatGround(const std::vector<Row>& rows) : LoadedGround(MeshOf(rows)) {}

private:
    static samplegen::GroundMesh MeshOf(const std::vector<Row>& rows) {
        samplegen::GroundMesh ground;
        for (const Row& row : rows) {
            ground.vertices.push_back({row.left, 0, row.z, 0});
            ground.vertices.push_back({row.right, 0, row.z, 0});
        }
        for (int left = 0; left + 3 < int(ground.vertices.size()); left += 2) {
            const int right = left + 1;
            ground.add(right, right + 2, left + 2, samplegen::Tarmac, 255);
            ground.add(left + 2, left, right, samplegen::Tarmac, 255);
        }
        ground.linkNeighbours();
        return ground;
    }
};

}  // namespace corvanta
