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

    i32 line = unlocated;  // one of the above, or the route entry of a line through the pits
    i32 nearestIndex = 0;
    f32 lineFraction = 0;   // from there on, in points
    f32 lateralOffset = 0;  // m
};

// Speeds in m/s.
struct SpeedPlan {
    SectionProgress progress;
    f32 targetSpeed = 0;
    f32 nextCentreSpeed = 0;                     // of the next section, on the line
    f32 sectionSpeed = 0, nextSectionSpeed = 0;  // where he is across the road; read before the next plan
    f32 carsAheadLimit = 0;
    SavedFlag carsAheadValid = 0;  // a car ahead has set that limit
    f32 queueTime = 0;  // s for which he still counts as following, since a car in his lane last slowed him
};

struct LaneChoice {
    f32 lateralTarget = 0;
    LateralGapSet::Code gapCode = LateralGapSet::NoGap;
};

// How a car keeps to its side of the grid while it gets away.
struct GridStart {
    SavedFlag startPhase = 0;
    SavedFlag registered = 0;  // in the grid's spread
    SavedFlag sideChosen = 0;
    f32 offset = 0;      // from the grid's middle
    f32 randomPart = 0;  // of that offset, which he gives up
    f32 gridLateralTarget = 0;
    i32 gridEndIndex = 0;  // the point from which on he may take the racing line
};

// The offsets of all cars on the grid.
struct GridSpread {
    f32 Middle() const { return (minimum + maximum) / 2; }

    f32 minimum = 1e12f, maximum = -1e12f;
};

// How a player drives, as far as he has shown it to the others.
struct ShownStyle {
    static constexpr f32 softestBraking = 10, hardestBraking = 50;

    void BringIntoRange();

    f32 pace = 1;                  // in bends, as a share of what his level allows
    f32 braking = hardestBraking;  // m/s2 that he counts on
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
