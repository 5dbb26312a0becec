#pragma once

#include <array>

#include "physics/car/wheel_step.h"
#include "physics/rigid_body.h"

namespace corvanta {

struct CarFigures;
struct TyreModel;

// Springs, dampers and anti-roll bars: they carry the body on its wheels.
class Suspension {
public:
    Suspension(const CarFigures& carFigures, RigidBody& carBody, CarDynamicsState& published)
        : figures(carFigures), body(carBody), car(published) {}

    void UseFigures();  // after each change of them
    v4f WheelCentre(int i) const { return mounts[i] - v4f{0, car.travel[i], 0, 0}; }  // in the body's frame

    void FindMounts(WheelSteps& wheels) const;
    void ApplySprings(const TyreModel& tyre, f32 h, WheelSteps& wheels);  // needs the ground under the wheels

private:
    const CarFigures& figures;
    RigidBody& body;
    CarDynamicsState& car;

    std::array<v4f, wheelCount> mounts;        // on the body
    std::array<f32, wheelCount> freeLength{};  // travel without load
};

}  // namespace corvanta
