#pragma once

#include "race/car/car_logic_state.h"
#include "race/pit/pit_strategy.h"
#include "track/racing_line.h"

namespace corvanta {

class PitLane;

// In place of a time of the game clock: there is none yet.
constexpr f32 never = -1;

enum class PitRouteKind : i32 { Garage, Box, PitLineOnly, PitExit };  // PitExit begins past the lane

// The AI driver's progress along a PitRouteKind.
enum class PitRouteStage : i32 {
    DownThePitLine,
    InLastSection,
    TowardsGarage,
    TowardsBox,
    OnGarageLine,
    OnBoxLine,
};

// A car's route through the pits, along the pit line and off it to its box or garage, and the stops of its
// race.
class CarPitState {
public:
    // Its route. Points are on the pit line, except those that follow the entry of another line.
    void EnterLane(int point, PitRouteKind kind);  // its stop is still to come
    void EnterBehindLane(int point);               // only the exit is left
    void TurnOff(int entry, int point);
    void MissTurnOff() { pitRouteKind = PitRouteKind::PitLineOnly; }
    void ReturnToPitLine(int point);
    void Park(int turnOff, int garageEntry, int point);
    void LeaveGarage();
    void PutOnPitLine(int point);
    void Follow(const PitLane& lane, v4f position);  // once a step, along the line that it is on

    i32 RouteEntry() const { return routeEntry; }
    i32 PitLineIndex() const { return pitLineIndex; }
    i32 RouteIndex() const { return routeEntry == RacingLine::pitLine ? pitLineIndex : routeLineIndex; }
    PitRouteKind RouteKind() const { return pitRouteKind; }
    void NoteRouteStage(PitRouteStage stage);
    PitRouteStage RouteStage() const { return pitRouteStage; }

    // When it entered its `pitStopState` and its PitPhase, and since when it stands still on the pit line.
    void BeginState(f32 time) { stateTime = time; }
    void BeginPhase(f32 time);
    void NoteStanding(bool stands, f32 time);
    f32 StateTime() const { return stateTime; }
    f32 PhaseTime() const { return phaseTime; }
    f32 StandingSince() const { return standingSince; }  // or never

    // Its phase in the pits, once `raceState` says how its race has ended.
    void KeepPhase(RaceState phase) { phaseAfterRace = phase; }
    RaceState PhaseAfterRace() const { return phaseAfterRace; }

    // Its stops.
    void SetStrategy(const PitStrategy& plan);
    void PlanStop(i32 stint, f32 fuel);  // the stint that follows it, and the litres on board by then
    void CompleteStop();
    void ForgetStops() { nextStop = 0; }
    const PitStrategy& Strategy() const { return strategy; }
    i32 NextStop() const { return nextStop; }  // index in the strategy
    i32 ComingStint() const { return comingStint; }
    f32 PlannedFuel() const { return planFuel; }
    bool IsServed() const { return stopServed; }

    void CheckLoadedState(const PitLane& lane, int boxEntry, int garageEntry);

private:
    i32 routeEntry = 0;      // the line that it is on: 0 the pit line, 1 to 10 a box's, 11 to 30 a garage's
    i32 pitLineIndex = 0;    // the nearest point of the pit line
    i32 routeLineIndex = 0;  // the nearest point of the side line that it is on
    PitRouteKind pitRouteKind = PitRouteKind::PitLineOnly;
    u32 stopServed = 0;
    PitRouteStage pitRouteStage = PitRouteStage::DownThePitLine;
    i32 pitRouteCodeA = 0, pitRouteCodeB = 0;  // of `pitRouteStage`
    RaceState phaseAfterRace = RaceState::Racing;
    f32 stateTime = 0, phaseTime = 0;
    f32 reservedA = 0;
    f32 standingSince = never;
    f32 planFuel = 0;
    u32 reservedB = 0;
    i32 comingStint = 0;
    PitStrategy strategy;
    i32 nextStop = 0;
};
static_assert(sizeof(CarPitState) == 116);

}  // namespace corvanta
