#include "race/timing.h"

#include <algorithm>

#include "race/race_world.h"

namespace corvanta {

Timing::Timing(RaceWorld& raceWorld) : world(raceWorld) { crossings.reserve(maxRaceCars * timingLineCount); }

// The car is taken to have moved evenly through the step; a jump has taken no time.
void Timing::AddCrossings(CarLogic& car, int fromPoint, RacingLinePlace to) {
    const TrackData& track = world.trackData;
    const int points[timingLineCount] = {track.finishPoint, track.split1Point, track.split2Point};
    const int passed = world.racingLine.PointsBetween(fromPoint, to.point);
    const f32 advance = car.tracking.advance;
    for (int line = 0; line < timingLineCount; ++line) {
        if (points[line] < 0)
            continue;
        const int toLine = world.racingLine.PointsBetween(fromPoint, points[line]);
        const bool isForward = toLine > 0 && toLine <= passed, isBackward = toLine <= 0 && toLine > passed;
        if (!isForward && !isBackward)
            continue;
        const f32 after = advance == 0 ? 0 : (f32(passed - toLine) + to.beyond) / advance;
        const Crossing crossing{&car, line, isForward, std::clamp(after, 0.0f, 1.0f)};
        crossings.insert(std::ranges::lower_bound(crossings, crossing.beyond, {}, &Crossing::beyond),
                         crossing);
    }
}

void Timing::HandleCrossings() {
    while (!crossings.empty()) {
        const auto [car, line, isForward, beyond] = crossings.back();
        crossings.pop_back();
        if (car->tracking.relocate)  // told of an earlier crossing, the mode has put it somewhere else
            continue;
        if (isForward) {
            crossingCar = line == finishLine ? car : nullptr;
            OnTimingLine(*car, line, f32(GameClock::ExactTime() - GameClock::Step() * beyond));
            crossingCar = nullptr;
        } else if (line == finishLine) {
            ++car->tracking.lineDebt;
        }
    }
}

f64 Timing::DistanceForOrder(const CarLogic& car) const {
    if (car.IsRaceOver())
        return car.RaceDistance();
    const f64 laps = car.state.laps - car.tracking.lineDebt;
    if (&car == crossingCar)
        return laps;
    for (const Crossing& crossing : crossings)
        if (crossing.car == &car && crossing.line == finishLine)
            return crossing.isForward ? laps + CarLogicState::lastLapFraction : laps;
    return car.RaceDistance();
}

void Timing::OnTimingLine(CarLogic& car, int line, f32 time) {
    if (car.IsRaceOver()) {
        if (line == finishLine && car.IsComingHome())
            NoteLineCrossing(car, line, time);
        return;
    }
    if (line != finishLine)
        TakeSplitTime(car, line, time);
    else if (car.tracking.lineDebt > 0)
        --car.tracking.lineDebt;
    else if (world.sessionKind != SessionKind::Practice || !car.IsInPitSequence())
        CompleteLap(car, time);
}

void Timing::TakeSplitTime(CarLogic& car, int line, f32 time) {
    if (car.state.splitIndex != line - 1)
        return;
    if (LapTimes& lap = car.state.currentLap; lap.HasStarted())
        lap.sectors[line - 1] = time - lap.start - (line == 2 ? lap.sectors[0] : 0);
    car.state.splitIndex = line;
    NoteLineCrossing(car, line, time);
}

void Timing::CompleteLap(CarLogic& car, f32 time) {
    CarLogicState& state = car.state;
    if (state.currentLap.HasStarted())
        TakeLapTime(car, time);
    ++state.laps;
    state.currentLap = {.start = time};
    state.splitIndex = 0;

    const bool mayGoOn = car.IsPlayerCar() && state.laps < world.state.lapTotal - 1;
    if (state.sessionPhase == SessionPhase::OutLap)
        state.sessionPhase = SessionPhase::FlyingLap;
    else if (state.sessionPhase == SessionPhase::FlyingLap && !mayGoOn)
        state.sessionPhase = SessionPhase::InLap;

    world.UpdateRaceOrder();
    NoteLineCrossing(car, finishLine, time);
    world.mode.TellLapCompleted(car, time);
}

void Timing::TakeLapTime(CarLogic& car, f32 time) {
    LapTimes lap = car.state.currentLap;
    lap.lap = time - lap.start;
    if (lap.sectors[0] != LapTimes::none && lap.sectors[1] != LapTimes::none)
        lap.sectors[2] = lap.lap - lap.sectors[0] - lap.sectors[1];
    else if (world.trackData.split1Point >= 0 && world.trackData.split2Point >= 0)
        lap.discounted = 1;
    car.state.lastLap = lap;
    if (lap.IsValid()) {
        car.state.lastValidLap = lap;
        RecordLapTime(car, lap);
    }
}

void Timing::NoteLineCrossing(CarLogic& car, int line, f32 time) {
    car.tracking.lineTime[line] = time;
    const CarLogic* const ahead = world.GetCar(car.state.carAhead);
    const f32 timeAhead = ahead ? ahead->tracking.lineTime[line] : never;
    car.state.intervalAhead = timeAhead == never ? 0 : std::max(time - timeAhead, 0.0f);
}

void Timing::RecordLapTime(CarLogic& car, const LapTimes& lap) {
    LapTimes& best = car.state.bestLap;
    if (!best.IsValid() || lap.lap < best.lap)
        best = lap;
    TrackState& session = world.state;
    if (car.ghost || !lap.IsValid() || (session.fastestLapTime > 0 && session.fastestLapTime <= lap.lap))
        return;
    session.fastestLapTime = lap.lap;
    session.fastestLapCar = car.state.carNumber;
}

}  // namespace corvanta
