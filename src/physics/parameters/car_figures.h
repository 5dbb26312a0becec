#pragma once

#include "physics/car/collision_geometry.h"
#include "physics/parameters/car_parameters.h"
#include "physics/parameters/driver_setup.h"

namespace corvanta {

// All figures of one car.
struct CarFigures {
    CarFigures();  // of the reference car

    // Records that the database lacks stay as in the reference car; one console line names them.
    CarFigures(HString teamName, StringRef trackName, bool arcade);

    const TyreModel* FindTyres(i32 type, i32 softness) const;  // as in a set-up; null when there are none

    // The figures that a set-up holds. Its values are clamped to their ranges, or ignored if they aren't
    // finite.
    void GetSetup(DriverSetup& setup) const;
    void ApplySetup(const DriverSetup& setup);

    bool isComplete = true;  // team, track, chassis, engine and gearbox were known

    // Shared with other cars, never null.
    const TeamModel* team;
    const TrackModel* track;
    const WheelSet* shape;
    const TyreModel* tyres;
    const TyreModel* aiTyres;  // while the AI drives
    const BrakeModel* brakes;
    const BrakeModel* aiBrakes;  // while the AI drives

    // The car's own, which its set-up changes.
    ChassisModel chassis;
    EngineModel engine;
    GearboxModel gearbox;
    AeroModel aero;
    SuspensionModel suspension;
    SteeringModel steering;
};

}  // namespace corvanta
