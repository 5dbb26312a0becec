#include "race/pit/car_pit_state.h"

#include "race/loaded_values.h"
#include "race/pit/pit_lane.h"

namespace corvanta {

void CarPitState::EnterLane(int point, PitRouteKind kind) {
    ReturnToPitLine(point);
    pitRouteKind = kind;
    stopServed = 0;
}

void CarPitState::EnterBehindLane(int point) {
    ReturnToPitLine(point);
    pitRouteKind = PitRouteKind::PitExit;
}

void CarPitState::TurnOff(int entry, int point) {
    routeEntry = entry;
    routeLineIndex = point;
}

void CarPitState::ReturnToPitLine(int point) {
    TurnOff(RacingLine::pitLine, 0);
    pitLineIndex = point;
}

void CarPitState::Park(int turnOff, int garageEntry, int point) {
    pitLineIndex = turnOff;
    TurnOff(garageEntry, point);
    pitRouteKind = PitRouteKind::Garage;
}

void CarPitState::LeaveGarage() {
    pitRouteKind = PitRouteKind::PitLineOnly;
    stopServed = 1;
}

void CarPitState::PutOnPitLine(int point) {
    pitLineIndex = point;
    standingSince = never;
}

void CarPitState::Follow(const PitLane& lane, v4f position) {
    pitLineIndex = lane.Line(RacingLine::pitLine).WalkToNearestPoint(position, pitLineIndex);
    if (routeEntry != RacingLine::pitLine)
        routeLineIndex = lane.Line(routeEntry).WalkToNearestPoint(position, routeLineIndex);
}

void CarPitState::NoteRouteStage(PitRouteStage stage) {
    constexpr i32 box = 32, garage = 33;
    constexpr i32 codes[][2] = {{0, 0}, {-1, 0}, {garage, 0}, {box, 0}, {garage, garage}, {0, box}};
    pitRouteStage = stage;
    pitRouteCodeA = codes[int(stage)][0];
    pitRouteCodeB = codes[int(stage)][1];
}

void CarPitState::BeginPhase(f32 time) {
    phaseTime = time;
    standingSince = never;
}

void CarPitState::NoteStanding(bool stands, f32 time) {
    if (!stands)
        standingSince = never;
    else if (standingSince == never)
        standingSince = time;
}

void CarPitState::SetStrategy(const PitStrategy& plan) {
    strategy = plan;
    nextStop = comingStint = 0;
}

void CarPitState::PlanStop(i32 stint, f32 fuel) {
    comingStint = stint;
    planFuel = fuel;
}

void CarPitState::CompleteStop() {
    nextStop = comingStint;
    stopServed = 1;
}

void CarPitState::CheckLoadedState(const PitLane& lane, int boxEntry, int garageEntry) {
    if (routeEntry != boxEntry && routeEntry != garageEntry)
        routeEntry = RacingLine::pitLine;
    replaceOutside(pitLineIndex, 0, lane.Line(RacingLine::pitLine).pointCount - 1, 0);
    replaceOutside(routeLineIndex, 0, lane.Line(routeEntry).pointCount - 1, 0);
    replaceOutside(pitRouteKind, PitRouteKind::Garage, PitRouteKind::PitExit, PitRouteKind::PitLineOnly);
    replaceOutside(pitRouteStage, PitRouteStage::DownThePitLine, PitRouteStage::OnBoxLine,
                   PitRouteStage::DownThePitLine);
    replaceOutside(phaseAfterRace, RaceState::Pitting, RaceState::LeavingPits, RaceState::Racing);
    for (f32* value : {&stateTime, &phaseTime, &planFuel})
        replaceNonFinite(*value);
    replaceNonFinite(standingSince, never);

    replaceOutside(strategy.stopCount, 0, PitStrategy::maxStops, 0);
    for (i32& lap : strategy.stopLaps)
        replaceOutside(lap, 0, mostLaps, 0);
    for (f32& fuel : strategy.stintFuel)
        replaceNonFinite(fuel);
    replaceOutside(nextStop, 0, strategy.stopCount, 0);
    replaceOutside(comingStint, 0, strategy.stopCount, 0);
}

}  // namespace corvanta
