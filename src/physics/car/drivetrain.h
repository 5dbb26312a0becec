#pragma once

#include "physics/car/car_controls.h"
#include "physics/car/engine.h"
#include "physics/car/gearbox.h"
#include "physics/car/wheel_step.h"
#include "physics/rigid_body_state.h"

namespace corvanta {

struct CarFigures;
struct TyreModel;

constexpr f32 turningSpeed = 1;  // m/s, below which a car can change its direction

// The pedals by what they do. With automatic gears in reverse, the driver's brake pedal is the throttle, and
// the other way round.
struct Pedals {
    f32 throttle = 0;
    f32 brake = 0;
    f32 reverseTime = 0;  // s that the AI's brake pedal has been asking for reverse; saved
};

// All that is between the pedals and the rear wheels: engine, clutch, gearbox and differential.
class Drivetrain {
public:
    Drivetrain(const CarFigures& carFigures, const CarRules& carRules, const CarControls& driversControls,
               const RigidBodyState& carBody, CarDynamicsState& published);

    void ReadPedals(f32 dt);  // once a game step
    void Drive(const TyreModel& tyre, f32 rearSlide, f32 h, WheelSteps& wheels);
    void Idle();   // after sub-steps whose results weren't finite
    void Reset();  // in first gear, warm

    Engine engine;
    Gearbox gearbox;
    Pedals pedals;

private:
    bool HasAutomaticGears() const;
    void ChooseDirection(f32 dt);
    bool WantsToStand() const;
    f32 FreeSpeed(f32 wheelSpeed) const;
    f32 Throttle(const TyreModel& tyre, f32 rearSlide) const;
    f32 TractionLevel() const;

    const CarFigures& figures;
    const CarRules& rules;
    const CarControls& controls;
    const RigidBodyState& body;
    CarDynamicsState& car;
};

}  // namespace corvanta
