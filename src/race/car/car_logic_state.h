#pragma once

#include <cstddef>

#include "race/lap_times.h"

namespace corvanta {

enum class Zone : i32 {
    Garage = 0,
    PitLane = 1,
    PitEntrance = 2,  // still on the racing line, about to turn in
    BoxLine = 3,
    GarageLine = 4,
    Track = 6,
    Grid = 7,
};

// A car in the pits is still racing. Once its race is over, the state keeps saying so, even there.
enum class RaceState : i32 {
    Racing = 0,
    Finished = 1,
    Retired = 2,
    Disqualified = 3,
    Pitting = 4,  // down the pit lane
    EnteringBox = 5,
    InBox = 6,
    WaitingForBox = 7,  // half-way down the box line, while the team-mate is served
    EnteringGarage = 8,
    LeavingPits = 9,
};

enum class PitStopState : i32 {
    None = 0,
    Requested = 1,  // by the player; the team answers after a second
    Withdrawn = 2,
    Refused = 3,
    Accepted = 4,
    InSequence = 5,  // on the way through the pits, in the box or in the garage
    CalledIn = 6,    // by the team
    SentToGarage = 7,
    Occupying = 8,  // no car enters this state; a team-mate would treat it as InSequence
};

// What is done to a car at a stop. The crew knows three more kinds, 1 to 3, which nothing asks for.
enum class ServiceKind : i32 {
    StopAndGo = 0,
    Parts = 4,         // with tyres
    PartsAndFuel = 5,  // with tyres
    Routine = 6,       // fuel and tyres
    WeatherTyres = 7,  // with fuel
    Repair = 8,        // of failures, with fuel and tyres
    Garage = 9,
    DriveThrough = 10,
};

// The phases of a run in practice or qualifying.
enum class SessionPhase : i32 { BeforeRun, OutLap, FlyingLap, InLap, Done };

// The bits of a car's `status`. Finished and the rear lights apart, they are set only where the car's rule
// word has them too.
struct CarStatus {
    enum : u32 {
        Finished = 0x4,
        Contact = 0x8,    // with another car, in the last 3 s
        Incident = 0x10,  // it ran into the car ahead in the last 10 s
        Yellow = 0x20,
        YellowWaved = 0x40,
        YellowOnLine = 0x80,  // waved, and the obstruction is on the racing line
        Blue = 0x100,
        BlueWaved = 0x200,
        White = 0xc00,   // never set by the race itself
        Green = 0x1000,  // never set by the race itself
        Red = 0x2000,    // never set by the race itself
        Black = 0x4000,
        StopAndGo = 0x10000,
        Reprimand = 0x40000,
        WrongWay = 0x400000,
        RearLight = 0x2000000,
        RearLightFast = 0x4000000,

        AnyYellow = Yellow | YellowWaved | YellowOnLine,
        AnyBlue = Blue | BlueWaved,
        ServablePenalty = 0x30000,  // a stop-and-go or a drive through the pits
        AnyPenalty = 0xf0000,
    };
};

// The public part of a car's race, published under the car's name plus ".logic". Cars are given by their
// numbers, from 1, with 0 for none; positions count from 0.
struct CarLogicState {
    static constexpr u32 noMarker = 9;
    static constexpr i32 lastCornerType = 9;
    static constexpr f32 lastLapFraction = 0.99999994f;

    bool HasFinished() const { return raceState == RaceState::Finished; }
    bool IsOut() const { return raceState == RaceState::Retired || raceState == RaceState::Disqualified; }
    bool IsInPitSequence() const { return pitStopState == PitStopState::InSequence; }
    bool IsBoundForPits() const {  // its crew expects it
        return pitStopState == PitStopState::Accepted || pitStopState == PitStopState::CalledIn ||
               pitStopState == PitStopState::SentToGarage;
    }

    i32 carNumber = 0;
    i32 splitIndex = 0;       // 0 after the finish line, 1 and 2 after the two timing lines
    i32 laps = -1;            // completed; -1 before the first one starts
    i32 runningPosition = 0;  // always current
    i32 racePosition = 0;     // frozen once the car's race is over
    f32 lapFraction = 0;      // 0 to below 1
    i32 nextOnTrack = 0, previousOnTrack = 0;
    i32 carAhead = 0, carBehind = 0;  // in the race
    i32 gridSlot = 0;
    u32 reservedA = 0;
    f32 arcadeMeter = 100;
    u32 sheltered = 0;  // in a tunnel
    u32 reservedB = 0;
    u32 status = 0;       // CarStatus
    i32 nextCorner = -1;  // type of the bend in sight
    u32 reservedC[4] = {};
    PitStopState pitStopState = PitStopState::None;
    u32 reservedD[20] = {};
    ServiceKind serviceKind = ServiceKind::DriveThrough;
    f32 timeToControl = 0;    // s until a player gets his car back at the pit lane's end; 0 when he has it
    u32 solid = 1;            // the car is present, and shown
    f32 cornerReference = 5;  // m/s, for the next corner
    f32 fuelLaps = 0;         // laps that a player's fuel lasts for; 0 when no fuel is used
    u32 reservedE[2] = {};
    u32 markerKind = noMarker;  // the symbol over the car
    u32 reservedF[3] = {};
    LapTimes currentLap, lastLap, lastValidLap, bestLap;
    u32 reservedG[7] = {};
    f32 intervalAhead = 0;  // s, at the last timing line
    u32 reservedH[2] = {};
    i32 lapsToAhead = 0, lapsToBehind = 0;
    u32 reservedI[3] = {};
    f32 damage = 0;  // percent
    Zone zone = Zone::Grid;
    RaceState raceState = RaceState::Racing;
    SessionPhase sessionPhase = SessionPhase::BeforeRun;
    i32 lineIndex = 0;  // the nearest point of the racing line
};
static_assert(offsetof(CarLogicState, gridSlot) == 10 * 4 && offsetof(CarLogicState, status) == 15 * 4 &&
              offsetof(CarLogicState, pitStopState) == 21 * 4 &&
              offsetof(CarLogicState, serviceKind) == 42 * 4 && offsetof(CarLogicState, solid) == 44 * 4 &&
              offsetof(CarLogicState, markerKind) == 49 * 4 &&
              offsetof(CarLogicState, currentLap) == 53 * 4 &&
              offsetof(CarLogicState, intervalAhead) == 84 * 4 &&
              offsetof(CarLogicState, lapsToAhead) == 87 * 4 && offsetof(CarLogicState, damage) == 92 * 4 &&
              offsetof(CarLogicState, lineIndex) == 96 * 4 && sizeof(CarLogicState) == 388);

}  // namespace corvanta
