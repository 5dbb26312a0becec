#pragma once

#include "core/streams/memory_streams.h"
#include "database/geometry/sod_mesh.h"
#include "sample/gen/circuit/ground_mesh.h"

namespace corvanta {

// Ground that cars find as the current track's while this lives.
class LoadedGround {
public:
    explicit LoadedGround(const samplegen::GroundMesh& ground) {
        const std::string file = ground.file();
        const InputMemSource source("ground.sod", file.data(), int(file.size()), "ground");
        mesh.Load("ground");
        g_SodMesh = &mesh;
    }
    ~LoadedGround() { g_SodMesh = nullptr; }
    LoadedGround(const LoadedGround&) = delete;
    LoadedGround& operator=(const LoadedGround&) = delete;

    SodMesh mesh;
};

}  // namespace corvanta
