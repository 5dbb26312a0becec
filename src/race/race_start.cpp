// RaceWorld: the grid, the start sequences and the sessions.

#include <algorithm>

#include "database/team.h"
#include "race/race_world.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

// Seconds.
constexpr f32 openingTime = 20;
constexpr f32 sessionStartDelay = 0.1f;
constexpr f32 runInterval = 900, lastRunBeforeEnd = 600;

void forgetLapTimes(CarLogicState& car) {
    car.currentLap = car.lastLap = car.lastValidLap = car.bestLap = {};
    car.splitIndex = 0;
    car.sessionPhase = SessionPhase::BeforeRun;
}

}  // namespace

constinit const BoundCallback<RaceWorld> RaceWorld::lightStepCall(&RaceWorld::LightStep);
constinit const BoundCallback<RaceWorld> RaceWorld::startRaceCall(&RaceWorld::StartRace);
constinit const BoundCallback<RaceWorld> RaceWorld::startSessionCall(&RaceWorld::StartSession);

void RaceWorld::PlaceCarOnGridSlot(CarLogic& car, i32 slot) {
    car.Reinstate();
    car.Repair();
    car.state.gridSlot = std::clamp(slot, 0, maxRaceCars - 1);
    SetRacePosition(car, car.state.gridSlot);
    car.state.laps = -1;
    car.state.intervalAhead = 0;
    forgetLapTimes(car.state);
    std::ranges::fill(car.tracking.lineTime, never);
    car.pit.ForgetStops();
    car.PlaceOnGrid();
}

void RaceWorld::SetGridOrder(std::span<CarLogic* const> grid) {
    i32 slot = 0;
    for (CarLogic* car : grid)
        PlaceCarOnGridSlot(*car, slot++);
    for (CarLogic* car : cars)
        if (std::ranges::find(grid, car) == grid.end())
            PlaceCarOnGridSlot(*car, slot++);

    state.phase = RacePhase::NotStarted;
    state.fastestLapCar = -1;
    state.fastestLapTime = 0;
    furniture.StandUp();
    UpdateRaceOrder();
}

void RaceWorld::PlaceCarBehindStartLine(CarLogic& car, i32 points) {
    car.PlaceOnLine(racingLine.Wrap(trackData.finishPoint - points));
}

void RaceWorld::ResetAllCars() {
    for (CarLogic* car : cars)
        car->ResetToStart();
    furniture.StandUp();
    UpdateRaceOrder();
}

void RaceWorld::SetPhase(RacePhase phase) {
    state.phase = phase;
    phaseTime = GameClock::Time();
}

// Outside races the grid is cleared, so that nobody stands in the way of a car on its run.
void RaceWorld::SetSessionKind(SessionKind kind) {
    sessionKind = kind;
    if (kind == SessionKind::Race)
        return;
    for (CarLogic* car : cars)
        if (car->state.zone == Zone::Grid)
            car->ResetToStart();
}

void RaceWorld::ScheduleStartLights(f32 delay) {
    ScheduleStart(delay + 1, 1, 1 + 2 * SeededDraw());
    state.lightsShown = 1;
}

void RaceWorld::ScheduleArcadeStart() {
    ScheduleStart(3, 0.1f, 0.1f);
    state.lightsShown = 0;
}

// The first step arms the lights, each of the others lights a lamp. A pending sequence is replaced.
void RaceWorld::ScheduleStart(f32 firstStep, f32 interval, f32 allLampsTime) {
    ServerCallbackQueue& queue = mode.Callbacks();
    queue.Suppress(lightStepCall);
    queue.Suppress(startRaceCall);
    state.lightPhase = TrackState::noLights;
    state.startState = StartState::Scheduled;
    raceStartTime = GameClock::Time();  // the race may be quit before it starts
    for (int step = 0; step <= TrackState::allLamps; ++step)
        queue.Schedule(lightStepCall, this, firstStep + f32(step) * interval);
    queue.Schedule(startRaceCall, this, firstStep + TrackState::allLamps * interval + allLampsTime);
}

void RaceWorld::LightStep() {
    state.startState = StartState::LightsRunning;
    state.lightPhase = std::min(state.lightPhase + 1, TrackState::allLamps);
}

void RaceWorld::StartRace() {
    state.lightPhase = TrackState::lightsOut;
    state.startState = StartState::UnderWay;
    state.raceBegun = 1;
    SetPhase(RacePhase::Running);
    raceStartTime = GameClock::Time();
    openingEnd = raceStartTime + openingTime;
    for (CarLogic* car : cars) {
        if (car->state.zone != Zone::Grid)
            continue;
        car->state.zone = Zone::Track;
        car->dynamics.ReleaseHold();
    }
}

void RaceWorld::ScheduleSessionStart() {
    state.raceBegun = state.lightsShown = 0;
    sessionStart = GameClock::Time() + sessionStartDelay;  // the garage hooks ask how much time remains
    for (CarLogic* car : Cars(CarFilter::AI))
        if (!car->ghost)
            car->ReturnToGarage();
    mode.Callbacks().Schedule(startSessionCall, this, sessionStartDelay);
}

void RaceWorld::StartSession() {
    state.startState = StartState::UnderWay;
    SetPhase(RacePhase::Running);
    sessionStart = GameClock::Time();
    ResetRaceOrderHistory();
    for (CarLogic* car : cars) {
        car->state.laps = 0;
        forgetLapTimes(car->state);
    }
}

void RaceWorld::ScheduleAiRuns(bool onlyFridayTesters, f32 start, f32 seconds) {
    constexpr int mostRuns = 12;  // of each car; the queue has no room for more
    for (CarLogic* car : Cars(CarFilter::AI)) {
        if (car->ghost || (onlyFridayTesters && !car->team->fridayTester))
            continue;
        for (int run = 0; run < mostRuns; ++run) {
            const f32 intoSession = (f32(run) + SeededDraw()) * runInterval;
            if (!(intoSession < seconds - lastRunBeforeEnd))
                break;
            mode.Callbacks().Schedule(CarLogic::sendOutOfGarageCall, car,
                                      start - GameClock::Time() + intoSession);
        }
    }
}

}  // namespace corvanta
