#pragma once

#include "ai/ai_driver_variability.h"
#include "ai/ai_incident_decision.h"
#include "ai/ai_speed_record.h"
#include "ai/kinematics.h"
#include "ai/traffic/ai_traffic_block.h"
#include "ai/traffic/lateral_gap_set.h"
#include "ai/traffic/nearby_zones.h"
#include "physics/car/car_control_block.h"

namespace corvanta {

// Where the car is on the line that it follows.
struct LinePlace {
    static constexpr i32 unlocated = -2, racingLine = -1;

    i32 line = unlocated;  // unlocated, racingLine, or the route entry of a line through the pits
    i32 nearestIndex = 0;
    f32 lineFraction = 0;   // beyond the nearest point, in points
    f32 lateralOffset = 0;  // m
};

// What a driver plans for his speed; all speeds in m/s.
struct SpeedPlan {
    SectionProgress progress;
    f32 targetSpeed = 0;
    f32 nextCentreSpeed = 0;                     // that the track allows on the line in the next section
    f32 sectionSpeed = 0, nextSectionSpeed = 0;  // at his own offset; read in the next step, before its plan
    f32 carsAheadLimit = 0;
    SavedFlag carsAheadValid = 0;  // a car ahead sets that limit
    f32 queueTime = 0;  // s until he no longer counts as queueing; restarts while cars ahead slow him
};

struct LaneChoice {
    f32 lateralTarget = 0;
    LateralGapSet::Code gapCode = LateralGapSet::NoGap;
};

// How a car keeps to its side of the grid while it gets away.
struct GridStart {
    SavedFlag startPhase = 0;
    SavedFlag registered = 0;  // its offset is part of GridSpread
    SavedFlag sideChosen = 0;
    f32 offset = 0;      // from the grid's middle
    f32 randomPart = 0;  // the part of `offset` that he gives up, drawn at random
    f32 gridLateralTarget = 0;
    i32 gridEndIndex = 0;  // the point of the line where he may leave his side of the grid
};

// The offsets of all cars on the grid.
struct GridSpread {
    f32 Middle() const { return (minimum + maximum) / 2; }

    f32 minimum = 1e12f, maximum = -1e12f;
};

// What the other drivers have learnt from a player's driving.
struct ShownStyle {
    static constexpr f32 softestBraking = 10, hardestBraking = 50;

    void BringIntoRange();

    f32 pace = 1;                  // his speed in bends, as a share of what his level allows
    f32 braking = hardestBraking;  // m/s2 that he expects to brake with
};

struct DriverOutputs {
    f32 throttle = 0, brake = 0;  // 0 to 1
    f32 steering = 0;             // -1 left to 1 right
};

// All that a driver takes from one step to the next; it is saved, captured and restored.
struct AIDriverState {
    CarControlBlock controls;  // published
    DriverOutputs outputs;
    LinePlace place;
    Kinematics motion;
    SpeedPlan plan;
    LaneChoice lane;
    GridStart grid;
    i32 skillLevel = 0;
    AIDriverVariability variability;
    ShownStyle shown;
    AIIncidentDecision decision;
    AITrafficBlock traffic;
    NearbyZones zones;
};

}  // namespace corvanta
