#pragma once

#include "physics/car/aerodynamics.h"
#include "physics/car/bodywork.h"
#include "physics/car/brakes.h"
#include "physics/car/car_controls.h"
#include "physics/car/car_dynamics.h"
#include "physics/car/car_ground.h"
#include "physics/car/drivetrain.h"
#include "physics/car/reliability.h"
#include "physics/car/suspension.h"
#include "physics/car/tyres.h"
#include "physics/parameters/car_figures.h"

namespace corvanta {

// The parts of a car. Each keeps what only it needs, and writes what everybody may know to the car's
// telemetry.
struct CarDynamics::Machine {
    Machine(CarDynamics& dynamics, StringRef carName);

    const TyreModel& TyresInUse() const { return car.IsDrivenByAI() ? *figures.aiTyres : *figures.tyres; }
    const BrakeModel& BrakesInUse() const { return car.IsDrivenByAI() ? *figures.aiBrakes : *figures.brakes; }
    void RollWheels(const WheelSteps& wheels, f32 h);

    const RigidBodyState& body;
    const CarDynamicsState& car;

    CarFigures figures;
    CarControls controls;
    CarRules rules;  // in this game step

    CarGround ground;
    Suspension suspension;
    Tyres tyres;
    Brakes brakes;
    Drivetrain drivetrain;
    Aerodynamics aerodynamics;
    Bodywork bodywork;
    Reliability reliability;
};

}  // namespace corvanta
