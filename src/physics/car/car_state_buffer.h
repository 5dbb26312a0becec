#pragma once

#include "physics/car/car_dynamics_state.h"
#include "physics/car/failures.h"
#include "physics/parameters/driver_setup.h"
#include "physics/rigid_body_state.h"

namespace corvanta {

// The whole state of one car, as snapshots, ghosts and saved races hold it. A car that loads it goes on
// exactly as the car that saved it.
struct CarStateBuffer {
    // The part of a DriverSetup that belongs to the car.
    static constexpr size_t setupStart = offsetof(DriverSetup, tyres);
    static constexpr size_t setupEnd = offsetof(DriverSetup, controls);

    struct Piece {
        u8 body[sizeof(RigidBodyState)];  // as bytes: not every one is aligned
        PieceState state;
    };
    struct PieceRest {
        u32 resting;
        f32 restTime;
    };

    enum Conditions : u32 { OffRoad = 0x1, Upset = 0x2 };

    RigidBodyState body;
    CarDynamicsState telemetry;  // `reservedA` holds the last sub-step's acceleration, force and torque, and
                                 // the run of walls

    f32 slipRatio[4];
    f32 slipAngle[4];
    i32 wheelTriangles[4];

    f32 steering;
    f32 changeTime;
    i32 nextGear;
    f32 sinceChange;
    f32 reverseTime;
    f32 standingTime;
    u32 automaticGears;
    i32 antiLock;

    f32 lostInKnocks;
    f32 heldPlace[4];  // x, z, heading, y

    u32 allowedFailures;
    f32 failureScale;
    f32 failureAt[failureKindCount];
    u32 partChecks;
    f32 engineStopped;

    u8 setup[setupEnd - setupStart];
    i32 tyres;  // index in the database, like `brakes`
    i32 brakes;

    u32 pitLimitRule;
    i32 pitStopPoints;
    u32 ghostModel;
    f32 driveLost;
    u32 conditions;

    Piece pieces[pieceCount];
    PieceRest rests[pieceCount];
    i32 cornerTriangles[4];
};
static_assert(offsetof(CarStateBuffer, slipRatio) == 640 && offsetof(CarStateBuffer, steering) == 688 &&
              offsetof(CarStateBuffer, heldPlace) == 724 &&
              offsetof(CarStateBuffer, allowedFailures) == 740 && offsetof(CarStateBuffer, setup) == 880 &&
              offsetof(CarStateBuffer, tyres) == 996 && offsetof(CarStateBuffer, conditions) == 1020 &&
              offsetof(CarStateBuffer, pieces) == 1024 && offsetof(CarStateBuffer, rests) == 1976 &&
              sizeof(CarStateBuffer) == 2048);

}  // namespace corvanta
