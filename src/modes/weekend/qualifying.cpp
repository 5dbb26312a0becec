#include "modes/weekend/qualifying.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "modes/weekend/race_weekend.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

constexpr i32 lapsOfQualifyingRun = 3;  // out, flying and in
constexpr i32 lapsAfterFlyingLap = 2;   // completed by then, with the out lap

}  // namespace

void Qualifying::SetUp() {
    constexpr f32 firstRoundTime = 14400;  // s
    firstRound = secondRound = QualifyingTable();
    progress.roundsComplete = 0;
    progress.qualificationDone = progress.canAdvanceTime = 1;
    std::iota(RunningOrder().begin(), RunningOrder().end(), i16(0));
    SetUpRound(firstRoundTime);
}

void Qualifying::SetUpRound(f32 seconds) {
    Runs().runsStarted = 0;
    Runs().nextMayGo = 1;
    Runs().playerRunIndex = RunningOrderIndex(PlayersCar());
    progress.playerFinished = progress.waitingForPlayer = 0;
    weekend.SetUpRuns(lapsOfQualifyingRun, seconds);
}

void Qualifying::GoOn() {
    progress.sessionFinished = progress.roundsComplete == roundCount;
    progress.playerFinished = HasBeenSentOut(PlayersCar());
    progress.waitingForPlayer = NextRunner() == &PlayersCar();
}

u32 Qualifying::RunningOrderIndex(const CarLogic& car) const {
    const std::span order = RunningOrder();
    return u32(std::ranges::find(order, car.Index()) - order.begin());
}

CarLogic* Qualifying::Runner(u32 index) const {
    return index < world->cars.size() ? world->cars[RunningOrder()[index]] : nullptr;
}

void Qualifying::StepRule() {
    if (world->state.phase == RacePhase::Running && std::exchange(Runs().nextMayGo, 0))
        SendOutNextRunner();
}

void Qualifying::AfterStep() {
    if (world->state.phase != RacePhase::Running)
        return;
    if (IsPlayersRunOver())
        weekend.FetchPlayer();
    if (!NextRunner() && CurrentRunner()->state.sessionPhase == SessionPhase::Done &&
        weekend.IsPlayerInGarage())
        CompleteRound();
}

void Qualifying::SendOutNextRunner() {
    constexpr f32 shortestWait = 4, longestWait = 8;  // s
    CarLogic* const car = NextRunner();
    if (car == &PlayersCar()) {
        progress.waitingForPlayer = 1;
    } else if (car) {
        const f32 wait = shortestWait + (longestWait - shortestWait) * SeededDraw();
        weekend.Callbacks().Schedule(CarLogic::sendOutOfGarageCall, car, wait);
        ++Runs().runsStarted;
    }
}

bool Qualifying::BeginPlayersRun() {
    if (!progress.waitingForPlayer)
        return false;
    Runs().playerRunStart = GameClock::Time();
    Runs().nextMayGo = 0;
    ++Runs().runsStarted;
    progress.waitingForPlayer = 0;
    return true;
}

bool Qualifying::IsPlayersRunOver() const {
    constexpr f32 afterFlyingLap = 6, longestRun = 480;  // s
    const CarLogicState& car = PlayersCar().state;
    const f32 now = GameClock::Time();
    return (car.laps == lapsAfterFlyingLap && now - (car.lastLap.start + car.lastLap.lap) > afterFlyingLap) ||
           now - Runs().playerRunStart > longestRun || car.laps >= lapsOfQualifyingRun;
}

// Once its flying lap is over, a run can't be abandoned any more, but only cut short.
bool Qualifying::Offers(ModeEvent event) const {
    const bool isBeforeItsEnd = PlayersCar().state.laps < lapsAfterFlyingLap;
    if (event == ModeEvent::AbandonQualificationLap)
        return isBeforeItsEnd && WeekendSession::Offers(ModeEvent::JumpToGarage);
    return WeekendSession::Offers(event) && !(isBeforeItsEnd && event == ModeEvent::JumpToGarage);
}

void Qualifying::LapRule(CarLogic& car) {
    if (car.state.sessionPhase == SessionPhase::FlyingLap && &car == CurrentRunner())
        Runs().nextMayGo = 1;
}

void Qualifying::OnLapCompleted(CarLogic& car) {
    if (&car != &PlayersCar())
        return;
    if (car.state.sessionPhase == SessionPhase::FlyingLap)
        progress.playerFinished = 1;
    else if (car.state.sessionPhase == SessionPhase::InLap)
        weekend.Player().states.PushState("FlyingComplete");
}

void Qualifying::GarageRule(CarLogic& car) {
    if (HasBeenSentOut(car)) {
        car.EndSession();
        if (&car == CurrentRunner())
            Runs().nextMayGo = 1;
        if (&car == &PlayersCar())
            progress.playerFinished = 1;
    }
}

// An AI car that has not completed its flying lap gets a time that it might have driven.
void Qualifying::MakeUpRun(CarLogic& car) {
    if (car.state.sessionPhase < SessionPhase::InLap)
        world->timing.RecordLapTime(car, world->GetFakeLapTime(car));
    car.EndSession();
    weekend.Callbacks().Suppress(CarLogic::sendOutOfGarageCall, &car);
    if (car.state.zone != Zone::Garage)
        car.ReturnToGarage();
}

void Qualifying::SkipRuns() {
    if (progress.sessionFinished)
        return;
    weekend.StartSessionNow();
    if (HasBeenSentOut(PlayersCar()))
        return CompleteRound();

    for (u32 index = 0; index < Runs().playerRunIndex; ++index)
        MakeUpRun(*Runner(index));
    Runs().runsStarted = Runs().playerRunIndex;
    progress.waitingForPlayer = 1;
    weekend.Player().SetViewedCar(&PlayersCar());
    world->UpdateRaceOrder();
}

void Qualifying::FinishRounds() {
    while (!progress.sessionFinished) {
        weekend.StartSessionNow();
        CompleteRound();
    }
}

void Qualifying::Complete() {
    FinishRounds();
    RecordGrid();
}

void Qualifying::CompleteRound() {
    Runs().runsStarted = u32(world->cars.size());
    for (CarLogic* car : world->cars)
        if (!car->IsPlayerCar())
            MakeUpRun(*car);
    weekend.FetchPlayer();
    world->UpdateRaceOrder();

    if (++progress.roundsComplete < roundCount) {
        BuildTable(firstRound);
        SetUpSecondRound();
        return;
    }
    progress.sessionFinished = progress.playerFinished = 1;
    progress.waitingForPlayer = progress.canAdvanceTime = 0;
    world->SetPhase(RacePhase::Over);
    std::ranges::reverse(RunningOrder());
    BuildTable(secondRound);
}

void Qualifying::SetUpSecondRound() {
    constexpr f32 secondRoundTime = 3600;  // s
    weekend.RewindKeepingSetup();
    weekend.PlaceCarsByTable(firstRound);
    for (const CarLogic* car : world->cars)
        RunningOrder()[world->cars.size() - 1 - size_t(car->state.gridSlot)] = i16(car->Index());
    SetUpRound(secondRoundTime);
    weekend.Player().PublishSetup();
}

void Qualifying::BuildTable(QualifyingTable& table) const {
    table = {};
    for (const i16 index : world->Order()) {
        const CarLogic& car = *world->cars[index];
        if (car.state.bestLap.IsValid())
            table.Insert({QualifyingEntry::Timed, car.driverId, car.state.bestLap.lap});
        else
            table.Insert({.driver = car.driverId, .value = i32(RunningOrderIndex(car))});
    }
}

// In a race without qualifying the player starts last.
const QualifyingTable& Qualifying::Grid() {
    constexpr f32 playersTime = 500;  // s
    if (secondRound.count > 0)
        return secondRound;
    for (const CarLogic* car : world->cars) {
        if (car == &PlayersCar())
            secondRound.Insert({QualifyingEntry::Untimed, car->driverId, playersTime});
        else
            secondRound.Insert({QualifyingEntry::Timed, car->driverId, world->GetFakeLapTime(*car).lap});
    }
    return secondRound;
}

void Qualifying::TakeTables(const QualifyingTable& first, const QualifyingTable& second) {
    firstRound = first;
    secondRound = second;
    progress.roundsComplete = first.count == 0 ? 0 : second.count == 0 ? 1 : roundCount;
}

void Qualifying::ForgetUnfinished() {
    if (progress.roundsComplete < roundCount)
        secondRound = QualifyingTable();
}

void Qualifying::RecordGrid() const {
    Championship* const standings = weekend.Standings();
    if (!standings)
        return;
    int position = 0;
    for (const QualifyingEntry& entry : secondRound.Entries())
        standings->SetGridPosition(entry.driver, position++);
    standings->StartRound();
}

}  // namespace corvanta
