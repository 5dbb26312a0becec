#pragma once

#include "race/car/car_logic_state.h"
#include "race/pit/pit_strategy.h"
#include "track/racing_line.h"

namespace corvanta {

// Times are the game clock's.
constexpr f32 never = -1;

enum class PitRouteKind : i32 { Garage, Box, PitLineOnly, PitExit };  // the last from behind the lane on

// A car's way through the pits: along the pit line, and off it to its box or garage.
struct CarPitState {
    void FollowPitLine(int point) {
        TurnOff(RacingLine::pitLine, 0);
        pitLineIndex = point;
    }
    void TurnOff(int entry, int point) {
        routeEntry = entry;
        routeLineIndex = point;
    }
    void PutOnPitLine(int point) {
        pitLineIndex = point;
        standingSince = never;
    }
    void BeginPhase(f32 time) {
        phaseTime = time;
        standingSince = never;
    }
    void CompleteStop() {
        nextStop = comingStint;
        stopServed = 1;
    }
    void ForgetStops() { nextStop = 0; }

    i32 routeEntry = 0;      // the line that it is on: 0 the pit line, 1 to 10 a box's, 11 to 30 a garage's
    i32 pitLineIndex = 0;    // the nearest point of the pit line
    i32 routeLineIndex = 0;  // and of a side line
    PitRouteKind pitRouteKind = PitRouteKind::PitLineOnly;
    u32 stopServed = 0;
    i32 pitRouteStage = 0, pitRouteCodeA = 0, pitRouteCodeB = 0;  // the AI driver's

    RaceState phaseAfterRace =
        RaceState::Racing;             // in the pits, when `raceState` says how its race has ended
    f32 stateTime = 0, phaseTime = 0;  // at which it has entered its `pitStopState` and its PitPhase
    f32 reservedA = 0;
    f32 standingSince = never;  // on the pit line
    f32 planFuel = 0;           // litres on board after this stop
    u32 reservedB = 0;
    i32 comingStint = 0;  // of the strategy, after this stop

    PitStrategy strategy;
    i32 nextStop = 0;  // of the strategy
};

}  // namespace corvanta
