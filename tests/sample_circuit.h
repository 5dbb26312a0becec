#pragma once

#include "physics/physics_world.h"
#include "track/track_data.h"
#include "world/server_options.h"

namespace corvanta {

void LoadSampleDatabases();  // once in a process; it mounts the disc too

// The sample disc's circuit, loaded as for a race, and the world of the cars on it.
struct SampleCircuit {
    SampleCircuit();

    ServerOptions options;
    PhysicsWorld world{&options};
    TrackData track;
};

}  // namespace corvanta
