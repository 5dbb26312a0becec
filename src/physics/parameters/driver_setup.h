#pragma once

#include "physics/parameters/f_string.h"

namespace corvanta {

// How a driver has his car set up, in the units of the car's figures. Saved set-ups hold this record byte for
// byte. Pairs are front and rear.
struct DriverSetup {
    // What the driver can choose from while he drives.
    struct ControlValues {
        u32 biasIndex, tractionIndex;
        u32 biasCount, tractionCount;
        f32 bias[5];      // of the brakes: the front wheels' share
        f32 traction[5];  // levels of traction control
    };

    DriverSetup() { SetControlDefaults(); }
    void SetControlDefaults();  // leaves values beyond the counts as they are

    u32 unusedA = 0;
    i32 antiLock = 0;  // 0 off, 1 to 3
    i32 tyres = 0;     // 0 dry, 1 intermediate, 2 wet
    i32 compound = 0;  // 0 hard, 1 soft
    FString brakes;    // name of their model: "carbon_thin", "carbon_medium" or "carbon_thick"
    i32 gearCount = 0;
    f32 gearRatios[7] = {};
    u32 unusedB = 0;
    f32 wings[2] = {};
    f32 rebound[2] = {};
    f32 bump[2] = {};
    f32 antiRoll[2] = {};
    f32 rideHeight = 0;
    f32 camber[2] = {};
    f32 steeringLock = 0;
    f32 fuel = 0;          // litres
    f32 fuelCapacity = 0;  // litres
    ControlValues controls = {};
    i32 biasIndex = 1;
    i32 unusedC = 3;
};
static_assert(offsetof(DriverSetup, tyres) == 8 && offsetof(DriverSetup, gearCount) == 32 &&
              offsetof(DriverSetup, wings) == 68 && offsetof(DriverSetup, rideHeight) == 100 &&
              offsetof(DriverSetup, fuelCapacity) == 120 && offsetof(DriverSetup, controls) == 124 &&
              offsetof(DriverSetup, controls.bias) == 140 && offsetof(DriverSetup, biasIndex) == 180 &&
              sizeof(DriverSetup) == 188);

}  // namespace corvanta
