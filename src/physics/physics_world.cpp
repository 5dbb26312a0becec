#include "physics/physics_world.h"

#include "physics/car/car_dynamics.h"
#include "physics/loose_body.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

template <class Body>
void insert(std::vector<Body*>& bodies, Body& body) {
    bodies.insert(std::ranges::upper_bound(bodies, body.Order(), {}, &Body::Order), &body);
}

}  // namespace

PhysicsWorld::PhysicsWorld(const ServerOptions* modeOptions)
    : options(modeOptions ? *modeOptions : DefaultOptions()) {}

PhysicsWorld::~PhysicsWorld() {
    for (CarDynamics* car : cars)
        car->world = nullptr;
    for (LooseBody* body : looseBodies)
        body->world = nullptr;
    if (g_PhysicsWorld == this)
        g_PhysicsWorld = nullptr;
}

const ServerOptions& PhysicsWorld::DefaultOptions() {
    static const ServerOptions defaults;
    return defaults;
}

void PhysicsWorld::Join(CarDynamics& car) { insert(cars, car); }
void PhysicsWorld::Join(LooseBody& body) { insert(looseBodies, body); }

void PhysicsWorld::MakeCurrent() { g_PhysicsWorld = this; }

void PhysicsWorld::SetRate(i32 hz) {
    if (hz != 50 && hz != 60)
        return;
    subSteps = hz == 50 ? 4 : 3;
    subStepTime = hz == 50 ? 0.005f : 1.0f / 180;
}

void PhysicsWorld::Step() {
    if (paused)
        return;
    const f32 dt = StepTime();
    for (CarDynamics* car : cars)
        car->PreStep(dt);
    for (CarDynamics* car : cars)
        car->FindSlipstream(cars);
    for (u32 i = 0; i < subSteps; ++i)
        SubStep(subStepTime);
    for (CarDynamics* car : cars)
        car->PostStep(dt);
}

void PhysicsWorld::SubStep(f32 h) {
    for (size_t i = 0; i < cars.size(); ++i)
        for (size_t j = i + 1; j < cars.size(); ++j)
            cars[i]->TouchCar(*cars[j]);
    for (LooseBody* body : looseBodies)
        if (body->state.active)
            for (CarDynamics* car : cars)
                if (car->IsNear(*body))
                    car->TouchPiece(*body);

    for (CarDynamics* car : cars)
        car->ForceStage(h);
    for (CarDynamics* car : cars)
        car->IntegrateStage(h);
    for (LooseBody* body : looseBodies)
        body->SubStep(h);
}

}  // namespace corvanta
