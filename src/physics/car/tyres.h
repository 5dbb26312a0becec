#pragma once

#include <array>

#include "physics/car/car_rules.h"
#include "physics/car/wheel_step.h"
#include "physics/rigid_body.h"

namespace corvanta {

struct TyreModel;

struct TyreState {
    // How far the contact patch lags behind the wheel, as slip ratio and tangent of the slip angle. Saved.
    std::array<f32, wheelCount> slipRatio{};
    std::array<f32, wheelCount> slipAngle{};

    // The last sub-step's slip over that of the peak grip, longitudinal and lateral.
    std::array<f32, wheelCount> normalisedSlipLong{};
    std::array<f32, wheelCount> normalisedSlipLat{};

    // In this game step.
    std::array<f32, wheelCount> slidingWork{};  // J
    std::array<f32, wheelCount> rollingWork{};  // load times distance, J
};

// What a tyre's grip does to its wheel in one sub-step.
struct Traction {
    f32 force = 0;          // N, along the wheel
    f32 slipStiffness = 0;  // N s, the change of that force with the wheel's speed
};

// The wheels and their tyres: how they grip and turn, heat, wear and get dirty.
class Tyres {
public:
    Tyres(const CarRules& carRules, RigidBody& carBody, CarDynamicsState& published)
        : rules(carRules), body(carBody), car(published) {}

    // For each wheel, in a sub-step.
    Traction Grip(const TyreModel& tyre, int i, const WheelStep& wheel, f32 h);  // pushes the body
    void Spin(const TyreModel& tyre, int i, const WheelStep& wheel, Traction traction, f32 braking, f32 h);

    // Once a game step, after the sub-steps.
    void HeatAndWear(const TyreModel& tyre, f32 airTemperature, f32 wearRate, f32 dt);
    void Soil(f32 dt);
    void JudgeSlip();

    void Renew(f32 airTemperature);
    f32 WornGrip(const TyreModel& tyre) const;  // the share that wear leaves
    f32 RearSlide() const;                      // tangent of the rear tyres' greater slip angle

    TyreState state;

private:
    const CarRules& rules;
    RigidBody& body;
    CarDynamicsState& car;
};

}  // namespace corvanta
