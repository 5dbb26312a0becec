#pragma once

#include <vector>

#include "core/memory_streams.h"
#include "database/sod_mesh.h"
#include "sample/gen/ground_mesh.h"

namespace corvanta {

// Flat ground between two walls, which cars find as the current track's while this lives.
class FlatGround {
public:
    struct Row {
        f32 z, left, right;
    };

    explicit FlatGround(const std::vector<Row>& rows) {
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
        const std::string file = ground.file();
        const InputMemSource source("ground.sod", file.data(), int(file.size()), "ground");
        mesh.Load("ground");
        g_SodMesh = &mesh;
    }
    ~FlatGround() { g_SodMesh = nullptr; }

    SodMesh mesh;
};

}  // namespace corvanta
