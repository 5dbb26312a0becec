// CarLogic: the places where a car can be put.

#include <algorithm>

#include "core/maths/trigonometry.h"
#include "race/car/car_logic.h"
#include "race/pit/pit_stop_controller.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

constexpr int gridSlotPoints = 8;  // between slots that the track doesn't list
constexpr int clearPoints = 10;    // in front of and behind a car that is put back on the track

f32 headingFromTo(v4f from, v4f to) { return atan2f(to.x - from.x, to.z - from.z); }

f32 headingOnRing(const TrackLine& line, int point) {
    return headingFromTo(line.points[point], line.points[line.Wrap(point + 1)]);
}

f32 headingOnOpenLine(const TrackLine& line, int point) {
    return headingOnRing(line, std::min(point, line.pointCount - 2));
}

}  // namespace

void CarLogic::PlaceAt(v4f position, f32 heading, Zone zone) {
    PitStopController::Cancel(*this);
    tracking.lineDebt = 0;
    MoveTo(position, heading, zone, Jump::Anew);
}

void CarLogic::PlaceOnLine(int point, Zone zone) {
    PlaceAt(world.racingLine.points[point], headingOnRing(world.racingLine, point), zone);
}

void CarLogic::MoveTo(v4f position, f32 heading, Zone zone, Jump jump) {
    dynamics.PlaceAt(position, heading);
    state.zone = zone;
    ++tracking.placements;
    conduct.ForgetPlace();
    LocateAfresh(jump);
    world.ai->OnCarPlaced(*this);
}

// A ghost takes no part in a start: it waits for its playback.
void CarLogic::PlaceOnGrid() {
    const TrackLine& line = world.racingLine;
    const std::vector<PositionEntry>& slots = world.trackData.grid->entries;
    const Zone zone = ghost ? Zone::Track : Zone::Grid;
    if (const int unlisted = state.gridSlot - int(slots.size()); unlisted < 0) {
        const v4f position = slots[state.gridSlot].position;
        PlaceAt(position, headingOnRing(line, line.FindNearestPointAtHeight(position)), zone);
    } else {
        const int last = slots.empty() ? world.trackData.finishPoint
                                       : line.FindNearestPointAtHeight(slots.back().position);
        PlaceOnLine(line.Wrap(last - gridSlotPoints * (unlisted + 1)), zone);
    }
    if (ghost)
        dynamics.Hold();
}

void CarLogic::ResetToStart() {
    Reinstate();
    AbandonLap();
    if (world.sessionKind == SessionKind::Race || ghost)
        PlaceOnGrid();
    else
        PutIntoGarage();
}

void CarLogic::AbandonLap() {
    state.currentLap = {};
    state.splitIndex = 0;
}

void CarLogic::ResetOntoTrack() {
    const TrackLine& line = world.racingLine;
    const auto isTaken = [&](int point) {
        return std::ranges::any_of(world.cars, [&](const CarLogic* other) {
            return other != this && other->IsPresent() && !other->IsInPitSequence() &&
                   std::abs(line.PointsBetween(point, other->state.lineIndex)) <= clearPoints;
        });
    };
    int point = state.lineIndex;
    for (int tries = 0; tries < 3 * maxRaceCars && isTaken(point); ++tries)  // a car blocks three at most
        point = line.Wrap(point + clearPoints);

    PitStopController::Cancel(*this);
    DiscountLap();
    MoveTo(line.points[point], headingOnRing(line, point), Zone::Track, Jump::WithinLap);
}

void CarLogic::ReturnToGarage() {
    Reinstate();
    Repair();
    AbandonLap();
    if (state.sessionPhase != SessionPhase::Done)
        state.sessionPhase = SessionPhase::BeforeRun;
    PutIntoGarage();
    world.mode.TellCarInGarage(*this);
}

// The car faces the pit lane.
void CarLogic::PutIntoGarage() {
    const TrackLine& line = world.pitLane.Line(GarageEntry());
    const int point = line.FindNearestPoint(world.trackData.garage->entries[pitSlot].position);
    PitStopController::Park(*this, point);
    tracking.lineDebt = 0;
    MoveTo(line.points[point], headingOnOpenLine(line, point) + pi, Zone::Garage, Jump::Anew);
    dynamics.Hold();
}

void CarLogic::ResetToPitGarage() {
    PitStopController::StartDriveOut(*this);
    tracking.lineDebt = 0;
    PutOnPitLine(world.pitLane.turnOff[GarageEntry()], Jump::Anew);
}

void CarLogic::PutOnPitLine(int from, Jump jump) {
    const TrackLine& line = world.pitLane.Line(RacingLine::pitLine);
    pit.PutOnPitLine(world.pitLane.FindFreePoint(*this, from));
    MoveTo(line.points[pit.PitLineIndex()], headingOnOpenLine(line, pit.PitLineIndex()), Zone::PitLane, jump);
}

// The car waits for a gap in the lane: the next free place might be far down it, among cars at speed.
void CarLogic::SendOutOfGarage() {
    constexpr f32 nextLook = 0.5f;  // s
    if (IsPlayerCar() || state.zone != Zone::Garage || state.sessionPhase == SessionPhase::Done)
        return;
    const int turnOff = world.pitLane.turnOff[GarageEntry()];
    if (world.pitLane.FindFreePoint(*this, turnOff) == turnOff)
        ResetToPitGarage();
    else
        world.mode.Callbacks().Schedule(sendOutOfGarageCall, this, nextLook);
}

}  // namespace corvanta
