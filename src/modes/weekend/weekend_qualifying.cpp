// RaceWeekend: the two rounds of qualifying. The cars go out one at a time for one flying lap, each when the
// one before has begun its own. In the second round the slowest of the first goes first.

#include <algorithm>
#include <numeric>
#include <utility>

#include "modes/weekend/race_weekend.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

constexpr i32 lapsOfQualifyingRun = 3;  // out, flying and in

}  // namespace

void RaceWeekend::SetUpQualifying() {
    constexpr f32 firstRoundTime = 14400;  // s
    firstRound = secondRound = QualifyingTable();
    progress.roundsComplete = 0;
    progress.qualificationDone = progress.canAdvanceTime = 1;
    std::iota(RunningOrder().begin(), RunningOrder().end(), i16(0));
    SetUpRound(firstRoundTime);
}

void RaceWeekend::SetUpRound(f32 seconds) {
    WeekendProgress& runs = world->weekend;
    runs.runsStarted = 0;
    runs.runOver = 1;
    runs.playerRunIndex = RunningOrderIndex(PlayersCar());
    progress.playerFinished = progress.waitingForPlayer = 0;
    SetUpRuns(lapsOfQualifyingRun, seconds);
}

u32 RaceWeekend::RunningOrderIndex(const CarLogic& car) const {
    const std::span order = RunningOrder();
    return u32(std::ranges::find(order, car.Index()) - order.begin());
}

CarLogic* RaceWeekend::Runner(u32 index) const {
    return index < world->cars.size() ? world->cars[RunningOrder()[index]] : nullptr;
}

void RaceWeekend::UpdateQualifying() {
    if (world->state.phase != RacePhase::Running)
        return;
    if (std::exchange(world->weekend.runOver, 0))
        SendOutNextRunner();
    if (!IsLive())
        return;
    if (!IsPlayerInGarage() && IsPlayersRunOver())
        SendPlayerToGarage();
    if (!NextRunner() && CurrentRunner()->state.sessionPhase == SessionPhase::Done && IsPlayerInGarage())
        CompleteQualifyingRound();
}

void RaceWeekend::SendOutNextRunner() {
    constexpr f32 shortestWait = 4, longestWait = 8;  // s
    CarLogic* const car = NextRunner();
    if (car == &PlayersCar()) {
        progress.waitingForPlayer = 1;
    } else if (car) {
        const f32 wait = shortestWait + (longestWait - shortestWait) * SeededDraw();
        callbacks.Schedule(CarLogic::sendOutOfGarageCall, car, wait);
        ++world->weekend.runsStarted;
    }
}

void RaceWeekend::StartPlayerRun() {
    WeekendProgress& runs = world->weekend;
    runs.playerRunStart = GameClock::Time();
    runs.runOver = 0;
    ++runs.runsStarted;
    progress.waitingForPlayer = 0;
    GarageMode::LeaveGarage();
}

bool RaceWeekend::IsPlayersRunOver() const {
    constexpr f32 afterFlyingLap = 6, longestRun = 480;  // s
    const CarLogicState& car = PlayersCar().state;
    const f32 now = GameClock::Time();
    return (car.laps == lapsAfterFlyingLap && now - (car.lastLap.start + car.lastLap.lap) > afterFlyingLap) ||
           now - world->weekend.playerRunStart > longestRun || car.laps >= lapsOfQualifyingRun;
}

void RaceWeekend::OnQualifyingLap(CarLogic& car) {
    const SessionPhase phase = car.state.sessionPhase;
    if (phase == SessionPhase::FlyingLap && &car == CurrentRunner())
        world->weekend.runOver = 1;
    if (!IsLive() || &car != &PlayersCar())
        return;
    if (phase == SessionPhase::FlyingLap)
        progress.playerFinished = 1;
    else if (phase == SessionPhase::InLap)
        Player().states.PushState("FlyingComplete");
}

void RaceWeekend::OnQualifyingRunOver(CarLogic& car) {
    if (!HasBeenSentOut(car))
        return;
    car.state.sessionPhase = SessionPhase::Done;
    if (&car == CurrentRunner())
        world->weekend.runOver = 1;
    if (&car == &PlayersCar())
        progress.playerFinished = 1;
}

// An AI car that has not completed its flying lap gets a time that it might have driven.
void RaceWeekend::MakeUpRun(CarLogic& car) {
    if (car.state.sessionPhase < SessionPhase::InLap)
        car.OfferBestLap(world->GetFakeLapTime(car));
    car.state.sessionPhase = SessionPhase::Done;
    callbacks.Suppress(CarLogic::sendOutOfGarageCall, &car);
    if (car.state.zone != Zone::Garage)
        car.ReturnToGarage();
}

void RaceWeekend::SkipQualifyingRuns() {
    if (progress.session != Session::Qualifying || progress.sessionFinished)
        return;
    StartSessionNow();
    if (HasBeenSentOut(PlayersCar()))
        return CompleteQualifyingRound();

    WeekendProgress& runs = world->weekend;
    for (u32 index = 0; index < runs.playerRunIndex; ++index)
        MakeUpRun(*Runner(index));
    runs.runsStarted = runs.playerRunIndex;
    progress.waitingForPlayer = 1;
    Player().SetViewedCar(&PlayersCar());
    world->UpdateRaceOrder();
}

// The player, if he hasn't had his run, gets no time.
void RaceWeekend::FinishQualifyingRounds() {
    while (!progress.sessionFinished) {
        StartSessionNow();
        CompleteQualifyingRound();
    }
}

void RaceWeekend::CompleteQualifyingRound() {
    world->weekend.runsStarted = u32(world->cars.size());
    for (CarLogic* car : world->cars)
        if (car != &PlayersCar())
            MakeUpRun(*car);
    if (!IsPlayerInGarage())
        SendPlayerToGarage();
    world->UpdateRaceOrder();

    if (++progress.roundsComplete < qualifyingRounds) {
        BuildQualifyingTable(firstRound);
        SetupSecondRound();
        return;
    }
    progress.sessionFinished = progress.playerFinished = 1;
    progress.waitingForPlayer = progress.canAdvanceTime = 0;
    world->SetPhase(RacePhase::Over);
    std::ranges::reverse(RunningOrder());
    BuildQualifyingTable(secondRound);
}

void RaceWeekend::SetupSecondRound() {
    constexpr f32 secondRoundTime = 3600;  // s
    RewindKeepingSetup();
    PlaceCarsByTable(firstRound);
    for (const CarLogic* car : world->cars)
        RunningOrder()[world->cars.size() - 1 - size_t(car->state.gridSlot)] = i16(car->Index());
    SetUpRound(secondRoundTime);
    Player().PublishSetup();
}

void RaceWeekend::BuildQualifyingTable(QualifyingTable& table) const {
    table = {};
    for (const i16 index : world->Order()) {
        const CarLogic& car = *world->cars[index];
        if (car.state.bestLap.IsValid())
            table.Insert({QualifyingEntry::Timed, car.driverId, car.state.bestLap.lap});
        else
            table.Insert({.driver = car.driverId, .value = i32(RunningOrderIndex(car))});
    }
}

// For a race without a qualifying. The player starts last.
void RaceWeekend::SimulateQualifying() {
    constexpr f32 playersTime = 500;  // s
    for (const CarLogic* car : world->cars) {
        if (car == &PlayersCar())
            secondRound.Insert({QualifyingEntry::Untimed, car->driverId, playersTime});
        else
            secondRound.Insert({QualifyingEntry::Timed, car->driverId, world->GetFakeLapTime(*car).lap});
    }
}

void RaceWeekend::RecordQualifying() {
    if (!isChampionship)
        return;
    int position = 0;
    for (const QualifyingEntry& entry : secondRound.Entries())
        championship->SetGridPosition(entry.driver, position++);
    championship->StartRound();
}

}  // namespace corvanta
