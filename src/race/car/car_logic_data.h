#pragma once

#include "core/text/string_ref.h"
#include "physics/car/car_control_block.h"
#include "physics/parameters/driver_setup.h"
#include "race/pit/car_pit_state.h"

namespace corvanta {

// The finish line, and the two at which split times are taken.
constexpr int finishLine = 0, timingLineCount = 3;

// The car's role in the mode.
struct CarRole {
    u32 playerFlag = 0;
    u32 reserved[7] = {};
    i32 tyreChoice = -1;      // 0 dry, 1 intermediate, 2 wet; -1 by the weather
    u32 allowedFailures = 0;  // those that may strike the car by chance
};

struct RacingLinePlace {
    int point;   // the last point of the racing line that the car has passed
    f32 beyond;  // share of the distance to the next point, 0 to 1
};

// Where the car is along the racing line.
struct CarTracking {
    f32 lineFraction = 0;    // points beyond `lineIndex`, -1 to 1
    f32 lineOffset = 0;      // m, positive to the right
    f32 advance = 0;         // points, in the last step
    i32 currentSection = 0;  // of the last sector marker
    i32 currentBend = -1;
    i32 lineDebt = 0;     // backward crossings of the finish line that are not yet made good
    u32 relocate = 1;     // the next step finds the place by a full search and fires no events
    i32 jumpedFrom = -1;  // with `relocate`: the timing lines after this point count as crossed
    u32 placements = 0;   // how often the car has been placed
    f32 lineTime[timingLineCount] = {never, never, never};  // of the car's last crossings
};

enum RetireReason : i32 { Accident = 1, OutOfFuel = 2, Stuck = 3, LeftTheRace = 18, Mechanical = 24 };

// How the car's race has ended.
struct CarOutcome {
    i32 retireReason = 0, disqualifyReason = 0;
    u32 reserved = 0;
    i32 finishRank = 0;    // cars that finished before it
    f32 raceDistance = 0;  // laps, when its race ended
    f32 time = never;
};

// What race control has noted about the car.
struct CarConduct {
    static constexpr i32 stuckLimit = 3;  // a car that gets stuck this often retires

    void ForgetWrongWay() {
        drivesBack = wrongWayShown = 0;
        wrongWayReference = wrongWayCount = 0;
    }
    void ForgetPlace() {
        slow = offTrack = hasSlowedOffTrack = 0;
        slowSince = 0;
        fastOffTrackSince = never;
        ForgetWrongWay();
    }

    u32 slow = 0;
    f32 slowSince = 0;
    u32 offTrack = 0;
    u32 hasSlowedOffTrack = 0;
    f32 fastOffTrackSince = never;  // since when it has been off the track without slowing down
    u32 drivesBack = 0;             // backwards along the racing line
    u32 wrongWayShown = 0;          // it has driven backwards far enough for a warning
    i32 wrongWayReference = 0;      // the point where it began to drive backwards
    i32 wrongWayCount = 0;          // points driven backwards since then
    f32 contactTime = never, incidentTime = never;
    u32 penalty = 0;     // a bit of CarStatus; 0 without a penalty
    i32 penaltyLap = 0;  // laps completed at the offence
    i32 stuckCount = 0;
    f32 recoveryAskedAt = never;  // while RecoverIfStuck is pending
};

// The in-car adjustments, as indices into the set-up's values.
struct ControlOptions {
    u32 biasIndex = 1, tractionIndex = 3;
};
static_assert(sizeof(ControlOptions) == 8);

struct CarDriving {
    u32 autoDrive = 1;         // handed to the computer: see CarDriver
    CarControlBlock controls;  // of the last step
    ControlOptions controlOptions;
    DriverSetup::ControlValues controlValues = DriverSetup().controls;
    u32 adjustsTraction = 0;  // the up and down buttons do; else they adjust the brake bias
};

// All that is saved, captured and restored of a car's race. Saved races include the reserved words.
struct CarLogicData {
    CarLogicState state;  // published
    HString driverId;
    u32 ruleWord = 0;                        // the bits of CarStatus that may be set on this car
    f32 aiTargetSpeed = 0, aiNextSpeed = 0;  // m/s, written by the AI driver

    CarRole role;
    CarTracking tracking;
    CarOutcome outcome;
    CarConduct conduct;
    CarPitState pit;
    CarDriving driving;
};
static_assert(sizeof(CarLogicData) <= 1200);

}  // namespace corvanta
