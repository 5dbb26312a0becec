#pragma once

#include "physics/car/car_dynamics.h"
#include "physics/parameters/driver_setup.h"
#include "physics/parameters/dynamics_database.h"
#include "physics/physics_world.h"
#include "tests/support/text_files.h"
#include "world/server_options.h"

namespace corvanta {

constexpr f32 kmh = 1 / 3.6f;  // in m/s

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

// The only figures that its database has are those of the AI's tyres, which brake better than they corner and
// don't mind water.
struct ReferenceCar : CarDynamics {
    explicit ReferenceCar(StringRef carName = "car00") : CarDynamics(Prepared(carName), {}, {}, "", false) {
        PlaceAt({}, 0);
    }
    using RigidBody::inertia, RigidBody::mass;

private:
    static StringRef Prepared(StringRef carName) {
        const TextFiles files{
            {"Dynamics/Tyres/ai_hard.xml",
             "<tyremodel "
             "name=\"ai_hard\">\n<BrakeGrip>3.2</BrakeGrip>\n<GripDamp>1</GripDamp>\n<GripWet>1</GripWet>"}};
        DynamicsDatabase::instance();
        return carName;
    }
};

// As if the car had driven straight on at this speed for a while.
inline void SetRolling(CarDynamics& car, f32 speed) {
    DriverSetup setup;
    car.GetSetup(setup);
    const f32 turning = speed / TyreModel().Radius, fastest = 0.95f * car.telemetry.maxEngineSpeed;
    int gear = 1;
    while (gear < setup.gearCount && turning * setup.gearRatios[gear - 1] > fastest)
        ++gear;
    car.telemetry.gear = i8(gear);
    if (speed > 0)
        car.telemetry.engineSpeed = turning * setup.gearRatios[gear - 1];
    std::ranges::fill(car.telemetry.wheelSpeed, turning);
    car.state.velocity = car.state.Forward() * speed;
}

}  // namespace corvanta
