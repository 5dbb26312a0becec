#pragma once

#include "tests/physics/driven_car.h"

namespace corvanta {

// What a driver does with a reference car, and the figures that come out. Each is driven when it is made, at
// 50 or 60 steps a second. Accelerations are in g, all else in metres, seconds and radians.

// Placed, and left alone for five seconds.
struct Standing {
    explicit Standing(i32 hz);

    f32 height = 0;     // of the centre of mass
    f32 travel = 0;     // of the wheel farthest from what it should be
    f32 frontLoad = 0;  // N, of the wheel farthest from what it should be
    f32 rearLoad = 0;   // N, of the wheel farthest from what it should be
    f32 load = 0;       // N, of all wheels
    f32 drift = 0;
    f32 restlessness = 0;  // the largest speed or yaw rate after two seconds
};

// Let fall from 0.3 m.
struct Drop {
    explicit Drop(i32 hz);

    f32 restTime = 0;
    f32 energyGain = 0;  // share of the body's first energy
};

// With the brake down on a slope of 10 % along and 5 % across.
struct ParkedOnSlope {
    explicit ParkedOnSlope(i32 hz);

    f32 movement = 0;  // from the first second to the 20th
};

// With full throttle from rest, for a minute.
struct Sprint {
    Sprint(i32 hz, Wings wings, f32 tractionControl = 1);

    f32 to100 = 0, to200 = 0, to300 = 0;  // km/h
    f32 topSpeed = 0;                     // km/h
    f32 topGear = 0;
};

// With a full pedal, until the car is slower than 0.5 m/s.
struct Stop {
    Stop(i32 hz, f32 speed, i32 antiLock = 1);

    f32 time = 0, distance = 0;
    f32 atFirst = 0;
    f32 afterHalfASecond = 0;
    f32 wheelsThen = 0;  // speed of the fastest wheel, rad/s
    f32 aside = 0;
};

// Flying straight on, level and high above the ground, where only the air slows the car.
struct AirForces {
    AirForces(i32 hz, f32 speed, Wings wings);

    f32 downforce = 0, drag = 0;  // N
};

// At held speed, while the steering rises evenly for 12 s.
struct SteadyBend {
    SteadyBend(i32 hz, f32 speed, Wings wings);

    f32 acceleration = 0;    // the largest
    f32 rearAfterFront = 0;  // how much more steering it takes until the rear wheels slide
};

// A little steering for a second, then none for three.
struct Swerve {
    Swerve(i32 hz, f32 speed);

    f32 backSwing = 0;  // the other way, as a share of the largest yaw rate
    f32 yawRate = 0;    // at the end
};

// Held for 100 steps with full throttle.
struct HeldCar {
    explicit HeldCar(i32 hz);

    f32 movement = 0, engineSpeed = 0;
};

// Thirty seconds with controls that change all the time, twice.
struct Repetition {
    explicit Repetition(i32 hz);

    f32 difference = 0;  // bytes of the cars' whole states
};

// The AI's car with a full pedal.
struct AIBraking {
    AIBraking(i32 hz, f32 speed);

    f32 deceleration = 0;  // m/s2, between 0.2 and 0.3 s after the pedal went down
};

// Along a straight, half a turn and another straight.
struct AIBend {
    AIBend(i32 hz, f32 radius);

    f32 aside = 0;  // the farthest from the line; infinite when the car didn't arrive
};

// Along a straight that the car joins from 1 m beside it.
struct AIStraight {
    AIStraight(i32 hz, f32 speed);

    f32 aside = 0;  // the farthest from the line in the last of ten seconds
};

// At 50 m/s into a wall, 20 degrees to it.
struct ScrapedWall {
    explicit ScrapedWall(i32 hz);

    f32 overlap = 0;    // of the car's deepest corner, in any sub-step
    f32 speedKept = 0;  // along the wall, as a share, after the last touch
    f32 upright = 1;    // height of the up axis at the worst
};

// A car at 60 m/s runs into one that drives ahead at 50 m/s. Momentum and energy are compared across the
// contacts alone.
struct Ramming {
    explicit Ramming(i32 hz);

    f32 momentumError = 0, energyGain = 0;  // shares
    f32 speedTaken = 0;                     // m/s, by which the one ahead is faster after the first touch
};

}  // namespace corvanta
