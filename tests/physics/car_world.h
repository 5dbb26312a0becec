#pragma once

#include "physics/car_dynamics.h"
#include "physics/physics_world.h"
#include "world/server_options.h"

namespace corvanta {

// A world of reference cars on flat ground, until a mesh is loaded.
struct CarWorld {
    explicit CarWorld(i32 hz = 50) {
        world.SetRate(hz);
        world.MakeCurrent();
    }

    void Step(int steps) {
        for (int i = 0; i < steps; ++i)
            world.Step();
    }

    ServerOptions options;
    PhysicsWorld world{&options};
};

struct ReferenceCar : CarDynamics {
    explicit ReferenceCar(StringRef carName = "car00") : CarDynamics(carName, {}, {}, "", false) {
        PlaceAt({}, 0);
    }
    using RigidBody::inertia, RigidBody::mass;
};

}  // namespace corvanta
