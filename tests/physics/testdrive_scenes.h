#pragma once

#include <functional>

#include "tests/support/sample_circuit.h"

namespace corvanta {

// Short drives with fixed controls on the main straight of the sample circuit, which leads along x = 0 from
// z = 0 to z = 1010. Each is driven when it is made, and shows another side of the cars.
using Onlooker = std::function<void()>;  // called after each step; the car is published as "car00"

// Full throttle from rest, and the brake until it stands.
struct StraightDrive {
    explicit StraightDrive(SampleCircuit& circuit, const Onlooker& look = {});
    void Print() const;

    f32 to100 = 0, to200 = 0, to300 = 0;  // km/h, s
    f32 end = 0;                          // z
    bool isOnRoad = false;                // with all wheels, at the end
};

// Off the road to the left, at a small angle.
struct VergeDrive {
    explicit VergeDrive(SampleCircuit& circuit, const Onlooker& look = {});
    void Print() const;

    f32 onGrass[4] = {};      // s, when each wheel has got there
    f32 grass[4] = {};        // levels on the tyres at the end
    bool isOnlyGrass = true;  // no wheel has met anything else beside the road
};

// Into the wall in front of the pit lane.
struct PitWallDrive {
    explicit PitWallDrive(SampleCircuit& circuit, const Onlooker& look = {});
    void Print() const;

    f32 contact = 0;     // s
    f32 overlap = 0;     // m, of the corner that was deepest in the wall
    f32 upright = 1;     // height of the up axis at the worst
    f32 slowest = 1000;  // m/s along the wall
};

// The brake to a stop, the brake once more, and the throttle.
struct TurnBackDrive {
    explicit TurnBackDrive(SampleCircuit& circuit, const Onlooker& look = {});
    void Print() const;

    struct Phase {
        int gear;
        f32 speed;  // m/s, forwards
    };
    Phase braked, backwards, forwards;  // at their ends
};

// Twenty cars from their places on the grid. Four seconds after the start the first two brake hard.
struct FieldDrive {
    explicit FieldDrive(SampleCircuit& circuit);
    void Print() const;

    f32 rolled = 0;           // m, the farthest while they settled
    int contacts = 0;         // steps of cars that touched others
    bool isRepeated = false;  // byte by byte, when they were brought back to the third second
};

}  // namespace corvanta
