// CarLogic: what a saved race has brought is checked before anything uses it.

#include "database/driver.h"
#include "race/car/car_logic.h"
#include "race/loaded_values.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

void checkBlock(CarLogicState& state, const RaceWorld& world, i32 index) {
    const CarLogicState first;
    state.carNumber = index + 1;
    for (i32* place : {&state.runningPosition, &state.racePosition, &state.gridSlot})
        replaceOutside(*place, 0, maxRaceCars - 1, index);
    for (i32* number : {&state.nextOnTrack, &state.previousOnTrack, &state.carAhead, &state.carBehind})
        replaceOutside(*number, 0, world.state.carCount, 0);
    replaceOutside(state.splitIndex, 0, timingLineCount - 1, 0);
    replaceOutside(state.laps, -1, mostLaps, first.laps);
    replaceOutside(state.lapsToAhead, 0, 2 * mostLaps, 0);
    replaceOutside(state.lapsToBehind, 0, 2 * mostLaps, 0);
    replaceOutside(state.lapFraction, 0, CarLogicState::lastLapFraction, 0);
    replaceOutside(state.lineIndex, 0, world.racingLine.pointCount - 1, 0);
    replaceOutside(state.nextCorner, -1, CarLogicState::lastCornerType, first.nextCorner);
    replaceOutside(state.markerKind, 0, CarLogicState::noMarker, first.markerKind);
    replaceOutside(state.arcadeMeter, 0, 100, first.arcadeMeter);
    replaceOutside(state.damage, 0, 100, 0);
    replaceNonFinite(state.cornerReference, first.cornerReference);
    replaceNonFinite(state.intervalAhead);
    for (LapTimes* times : {&state.currentLap, &state.lastLap, &state.lastValidLap, &state.bestLap})
        replaceNonFinite(*times);

    replaceOutside(state.zone, Zone::Garage, Zone::Grid, first.zone);
    replaceOutside(state.raceState, RaceState::Racing, RaceState::LeavingPits, first.raceState);
    replaceOutside(state.pitStopState, PitStopState::None, PitStopState::Occupying, first.pitStopState);
    replaceOutside(state.serviceKind, ServiceKind::StopAndGo, ServiceKind::DriveThrough, first.serviceKind);
    replaceOutside(state.sessionPhase, SessionPhase::BeforeRun, SessionPhase::Done, first.sessionPhase);
}

void checkRole(CarRole& role) {
    const CarRole first;
    replaceOutside(role.tyreChoice, -1, WetTyres, first.tyreChoice);
}

void checkTracking(CarTracking& tracking, const RaceWorld& world) {
    const i32 lastBend = i32(world.trackData.racingLines->bends.size()) - 1;
    replaceOutside(tracking.lineFraction, -1, 1, 0);
    replaceNonFinite(tracking.lineOffset);
    replaceNonFinite(tracking.advance);
    replaceOutside(tracking.currentSection, 0, lastBend, 0);
    replaceOutside(tracking.currentBend, -1, lastBend, 0);
    replaceOutside(tracking.lineDebt, 0, mostLaps, 0);
    replaceOutside(tracking.jumpedFrom, -1, world.racingLine.pointCount - 1, -1);
    for (f32& time : tracking.lineTime)
        replaceNonFinite(time, never);
}

void checkOutcome(CarOutcome& outcome) {
    replaceOutside(outcome.finishRank, 0, maxRaceCars - 1, 0);
    replaceOutside(outcome.raceDistance, -mostLaps, mostLaps, 0);
    replaceNonFinite(outcome.time, never);
}

void checkConduct(CarConduct& conduct, const RaceWorld& world) {
    replaceNonFinite(conduct.slowSince);
    for (f32* time :
         {&conduct.fastOffTrackSince, &conduct.contactTime, &conduct.incidentTime, &conduct.recoveryAskedAt})
        replaceNonFinite(*time, never);
    replaceOutside(conduct.wrongWayReference, 0, world.racingLine.pointCount - 1, 0);
    replaceOutside(conduct.wrongWayCount, 0, world.racingLine.pointCount - 1, 0);
    if (conduct.penalty != CarStatus::StopAndGo && conduct.penalty != CarStatus::Reprimand)
        conduct.penalty = 0;
    replaceOutside(conduct.penaltyLap, -1, mostLaps, 0);
    replaceOutside(conduct.stuckCount, 0, CarConduct::stuckLimit, 0);
}

void checkControlValues(DriverSetup::ControlValues& values) {
    const DriverSetup::ControlValues first = DriverSetup().controls;
    replaceOutside(values.biasCount, 0, std::size(values.bias), first.biasCount);
    replaceOutside(values.tractionCount, 0, std::size(values.traction), first.tractionCount);
    for (size_t i = 0; i < std::size(values.bias); ++i) {
        replaceNonFinite(values.bias[i], first.bias[i]);
        replaceNonFinite(values.traction[i], first.traction[i]);
    }
}

}  // namespace

void CarLogic::CheckLoadedState() {
    checkBlock(state, world, i32(std::ranges::find(world.cars, this) - world.cars.begin()));
    if (!g_Drivers.Find(driverId))
        driverId = firstDriverId;
    replaceNonFinite(aiTargetSpeed);
    replaceNonFinite(aiNextSpeed);
    checkRole(role);
    checkTracking(tracking, world);
    checkOutcome(outcome);
    checkConduct(conduct, world);
    pit.CheckLoadedState(world.pitLane, BoxEntry(), GarageEntry());
    checkControlValues(driving.controlValues);
}

}  // namespace corvanta
