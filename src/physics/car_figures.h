#pragma once

#include "physics/car_parameters.h"
#include "physics/collision_geometry.h"

namespace corvanta {

// All figures of one car. It starts as the reference car.
struct CarFigures {
    CarFigures();

    // Shared with other cars, never null.
    const TeamModel* team;
    const TrackModel* track;
    const WheelSet* shape;
    const TyreModel* tyres;
    const TyreModel* aiTyres;  // these two while the AI drives
    const BrakeModel* brakes;
    const BrakeModel* aiBrakes;

    // The car's own, which its set-up changes.
    ChassisModel chassis;
    EngineModel engine;
    GearboxModel gearbox;
    AeroModel aero;
    SuspensionModel suspension;
    SteeringModel steering;
};

}  // namespace corvanta
