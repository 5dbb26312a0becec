#pragma once

#include "physics/car/car_dynamics_state.h"
#include "physics/rigid_body.h"

namespace corvanta {

struct CarFigures;
struct TyreModel;

// How deep a body is in the wake of another one: 1 close behind it, below 0 beside it.
f32 wakeDepth(const RigidBodyState& body, const RigidBodyState& other, f32 speedOfOther);

// Downforce of wings and floor, and drag.
class Aerodynamics {
public:
    Aerodynamics(const CarFigures& carFigures, RigidBody& carBody, const CarDynamicsState& published)
        : figures(carFigures), body(carBody), car(published) {}

    void PushBody(const TyreModel& tyre);

    f32 slipstream = 0;  // 0 in free air to 1 close behind another car

private:
    const CarFigures& figures;
    RigidBody& body;
    const CarDynamicsState& car;
};

}  // namespace corvanta
