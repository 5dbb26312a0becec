#pragma once

#include "physics/car/car_dynamics.h"
#include "physics/physics_world.h"
#include "track/track_data.h"
#include "world/server_options.h"

namespace corvanta {

void LoadSampleDatabases();  // once in a process; it mounts the disc too

// The sample disc's circuit, loaded as for a race, and the world of the cars on it.
struct SampleCircuit {
    SampleCircuit();
    CarDynamics NewCar(int number) const;                        // of the options' drivers
    std::vector<std::unique_ptr<CarDynamics>> NewField() const;  // one of each

    ServerOptions options;
    PhysicsWorld world{&options};
    TrackData track;
};

}  // namespace corvanta
