#include "modes/race_results.h"

#include <algorithm>

#include "database/team.h"
#include "race/race_world.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

// Chances that a car whose finish is projected doesn't get there.
constexpr f32 retiresInLap = 3.0f / 1024, retiresInRace = 3.0f / 64;
constexpr f32 mostLostPerPosition = 0.128f;  // s a lap

RaceResultEntry entryOf(const CarLogic& car, RaceResultEntry::Status status) {
    const i32 laps = std::max(car.state.laps, 0);
    return {.carNumber = u32(car.state.carNumber),
            .driver = car.GetDriverName().hash(),
            .team = car.team ? car.team->toString().hash() : noName,
            .gridSlot = u32(car.state.gridSlot),
            .laps = laps,
            .status = status,
            .time = GameClock::Time() - car.world.raceStartTime,
            .distance = f32(std::max(car.RaceDistance(), 0.0)) * f32(car.world.racingLine.pointCount),
            .distanceDriven = car.dynamics.telemetry.distance,
            .lapsBeforeProjection = laps};
}

// The best lap gives the pace of the laps to come: the last one may include a pit stop, a spin or worn tyres
// that would soon have been changed. Early in a race the best lap may be the one from the grid, or one in a
// queue, so no driver counts as slower than his team and skill make him.
f32 projectedLapTime(const CarLogic& car) {
    const LapTimes &last = car.state.lastLap, &best = car.state.bestLap;
    const f32 possible = car.world.GetFakeLapTime(car).lap;
    if (last.lap == LapTimes::none)
        return possible;
    return std::min(best.IsValid() ? best.lap : last.lap, possible) +
           f32(car.state.racePosition) * SeededDraw() * mostLostPerPosition;
}

// The car's entry as if it had driven on until it had completed `laps` laps.
RaceResultEntry projectedTo(i32 laps, const CarLogic& car) {
    const f64 driven = car.world.timing.DistanceForOrder(car);  // it may cross the line in the winner's step
    const f32 remaining = f32(std::max(laps - driven, 0.0));
    const f32 lapLength = f32(car.world.racingLine.pointCount);
    RaceResultEntry entry = entryOf(car, RaceResultEntry::Classified);
    entry.laps = laps;
    entry.distance = f32(laps) * lapLength;
    entry.distanceDriven += remaining * lapLength;
    entry.time += remaining * projectedLapTime(car);
    return entry;
}

// A driver who is still on his first lap at the flag counts as retired, unless the race has only one lap.
RaceResultEntry projectedToLapEnd(const CarLogic& car) {
    const i32 fewestLaps = car.world.state.lapTotal == 1 ? 0 : 1;
    if (SeededDraw() < retiresInLap || car.state.laps < fewestLaps)
        return entryOf(car, RaceResultEntry::Retired);
    return projectedTo(car.state.laps + 1, car);
}

RaceResultEntry projectedToRaceEnd(const CarLogic& car) {
    if (SeededDraw() < retiresInRace)
        return entryOf(car, RaceResultEntry::Retired);
    return projectedTo(car.world.state.lapTotal, car);
}

bool isClassifiedBefore(const RaceResultEntry& a, const RaceResultEntry& b) {
    if (a.status != b.status)
        return a.status < b.status;
    if (a.distance != b.distance)
        return a.distance > b.distance;
    return a.status == RaceResultEntry::Classified && a.time < b.time;
}

}  // namespace

void RaceResults::Reset() {
    table.count = 0;
    complete = hasFinisher = false;
}

void RaceResults::Add(const RaceResultEntry& entry) {
    const bool isListed = std::ranges::count(Entries(), entry.carNumber, &RaceResultEntry::carNumber) > 0;
    if (!isListed && table.count < std::size(table.entries))
        table.entries[table.count++] = entry;
}

void RaceResults::AddFinisher(const CarLogic& car, f32 time) {
    RaceResultEntry entry = entryOf(car, RaceResultEntry::Classified);
    entry.distance = f32(entry.laps) * f32(car.world.racingLine.pointCount);
    entry.time = time - car.world.raceStartTime;
    Add(entry);
    hasFinisher = true;
}

void RaceResults::AddStillDriving(const CarLogic& car) {
    Add(projectedTo(std::max(car.state.laps, 0) + 1, car));
}

void RaceResults::AddRetired(const CarLogic& car) {
    RaceResultEntry entry = entryOf(car, RaceResultEntry::Retired);
    entry.reason = car.outcome.retireReason;
    Add(entry);
}

void RaceResults::AddDisqualified(const CarLogic& car) {
    RaceResultEntry entry = entryOf(car, RaceResultEntry::Disqualified);
    entry.reason = car.outcome.disqualifyReason;
    Add(entry);
}

void RaceResults::Complete(RaceWorld& world) {
    for (const CarLogic* car : world.cars) {
        if (car->state.raceState == RaceState::Finished)
            continue;
        if (car->state.raceState == RaceState::Retired)
            AddRetired(*car);
        else if (car->state.raceState == RaceState::Disqualified || car->IsPlayerCar())
            AddDisqualified(*car);
        else
            Add(hasFinisher ? projectedToLapEnd(*car) : projectedToRaceEnd(*car));
    }
    Sort();
    if (!hasFinisher)
        TakeOffLostLaps(world);
    for (CarLogic* car : world.cars)
        car->SetFinished();
    complete = true;
}

// An insertion sort: stable, and without the memory that the library's stable sort would allocate in a step.
void RaceResults::Sort() {
    const std::span entries = table.Entries();
    for (auto next = entries.begin(); next != entries.end(); ++next)
        std::rotate(std::upper_bound(entries.begin(), next, *next, isClassifiedBefore), next, next + 1);
}

// A car that is projected to arrive whole laps after the winner would have been flagged as many laps earlier.
void RaceResults::TakeOffLostLaps(const RaceWorld& world) {
    const f32 lapTime = world.cars.empty() ? 0 : world.GetFakeLapTime(*world.cars[0]).lap;
    if (!(lapTime > 0))
        return;
    for (RaceResultEntry& entry : table.Entries()) {
        const i32 lapsBehind = platform::truncToInt((entry.time - table.entries[0].time) / lapTime);
        const i32 lost = std::min(lapsBehind, entry.laps - entry.lapsBeforeProjection);
        if (lost <= 0)
            continue;
        entry.laps -= lost;
        entry.time -= f32(lost) * lapTime;
        entry.distance -= f32(lost) * f32(world.racingLine.pointCount);
        entry.distanceDriven -= f32(lost) * f32(world.racingLine.pointCount);
    }
}

}  // namespace corvanta
