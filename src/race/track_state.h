#pragma once

#include <cstddef>

#include "race/lap_times.h"

namespace corvanta {

constexpr int maxRaceCars = 20;

enum class RacePhase : i32 { NotStarted, Running, Over };

enum class StartState : i32 {
    None = 0,
    Scheduled = 2,     // the start sequence
    SessionBegun = 3,  // practice, qualifying or a test
    SharedStart = 4,   // of two players, or in the hot seat
    LightsRunning = 5,
    UnderWay = 6,
    ResultsShown = 8,
    ModeEnded = 9,
};

// The public state of the race as a whole. Cars are given by their numbers, from 1.
struct TrackState {
    static constexpr const char* name = "track";

    static constexpr i32 noLights = -1, allLamps = 5, lightsOut = 6;

    i32 lightPhase = noLights;  // 0 armed, 1 to 5 lamps lit
    i32 lapTotal = 0;           // 0, or 100 and more: no limit is shown
    RacePhase phase = RacePhase::NotStarted;
    i32 leaderCar = -1;
    LapTimes referenceLap;  // of a time attack; its lap time is the target
    u32 referenceCar = 0;   // the key of that lap's driver
    i32 fastestLapCar = -1;
    f32 fastestLapTime = 0;  // not positive while there is none
    u32 reservedA[5] = {};
    i32 carCount = 0;
    u32 raceBegun = 0;  // in a weekend, set when the race is set up
    u32 reservedB = 0;
    StartState startState = StartState::None;
    u32 lightsShown = 0;
};
static_assert(offsetof(TrackState, referenceLap) == 4 * 4 && offsetof(TrackState, fastestLapCar) == 11 * 4 &&
              offsetof(TrackState, carCount) == 18 * 4 && offsetof(TrackState, startState) == 21 * 4 &&
              sizeof(TrackState) == 92);

}  // namespace corvanta
