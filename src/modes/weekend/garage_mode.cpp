#include "modes/weekend/garage_mode.h"

#include "core/disc_region.h"
#include "modes/rule_words.h"
#include "physics/car/engine.h"
#include "physics/car/failures.h"
#include "race/player/screen_states.h"

namespace corvanta {

void GarageMode::FinishSetUp() {
    constexpr f32 lowFuelLaps = 1.5f;
    Player().states.AddState(std::make_unique<SyncStateA>(Player()));
    AddState<ReplayViewState>(Player(), "Replay");
    CreateRecorder();
    world->switches.pitStops = 1;
    SetLowFuelThreshold(lowFuelLaps * world->GetFuelForLaps(1));
}

void GarageMode::AllowFailures(u32 ofPlayersCar) {
    world->SetCarsAids(CarFilter::AI, runEnders);
    if (options.failures && !options.failuresRetire)
        world->SetCarsAids(CarFilter::Players, ofPlayersCar);
}

u32 GarageMode::RuleWordInSessions(const CarLogic& car) const {
    using namespace ruleWords;
    if (car.IsPlayerCar())
        return options.rules ? inSessionsForPlayers : inSessionsWithoutRulesForPlayers;
    return options.rules ? inSessions : inSessionsWithoutRules;
}

f32 GarageMode::FuelForRun() const {
    constexpr f32 laps = 4.4f;
    return laps * world->GetFuelForLaps(1);
}

void GarageMode::Refuel(CarLogic& car) const {
    constexpr f32 litresInJapan = 30;
    car.dynamics.SetFuel(g_region == JapaneseDisc ? litresInJapan : FuelForRun());
}

void GarageMode::SetUpRuns(i32 lapLimit, f32 seconds) {
    world->SetSessionKind(SessionKind::Practice);
    world->ResetAllCars();
    world->state.lapTotal = lapLimit;
    world->sessionTime = seconds;
    world->SetCarsAidLevel(CarFilter::All, 1);
    world->SetCarsFuel(CarFilter::All, FuelForRun());
    for (CarLogic* car : world->cars)
        car->SetRules(RuleWordInSessions(*car));
}

void GarageMode::ScheduleRuns(bool onlyFridayTesters) {
    constexpr f32 untilFirst = 5;  // s
    world->ScheduleAiRuns(onlyFridayTesters, GameClock::Time() + untilFirst, world->sessionTime);
}

void GarageMode::ShowScreen(OverlayMode overlay) {
    EndReplay();
    Player().ReleaseControl();
    Player().PublishSetup();
    Player().states.PopAllStates();
    Player().states.PushState(overlay == OverlayMode::TestDrive ? SessionScreenState::name
                                                                : RaceWeekendScreenState::name);
    progress.overlayMode = overlay;
}

void GarageMode::ShowDriving() {
    Player().states.PopAllStates();
    Player().SetViewedCar(&PlayersCar());
    Player().SetControlMode(ControlMode::Driving);
    progress.overlayMode = OverlayMode::None;
}

void GarageMode::EndReplay() {
    if (!IsLive())
        LeaveReplay();
    StopReplay();
}

void GarageMode::LeaveGarage() {
    if (!IsPlayerInGarage())
        return;
    ShowDriving();
    Player().states.PushState("LeavingGarage");
}

void GarageMode::ApplySetup(const DriverSetup& setup) {
    CarLogic& car = PlayersCar();
    const i32 tyresBefore = car.dynamics.telemetry.compound;
    Player().ApplySetup(setup);
    if (car.dynamics.telemetry.compound != tyresBefore)
        car.ChooseTyres(car.dynamics.telemetry.compound);
}

void GarageMode::OnPitStopEnd(CarLogic& car) {
    const HString top = Player().states.GetTopKey();
    if (&car == &PlayersCar() &&
        (top == StringRef("pitMenu").hash() || top == StringRef("LeavingGarage").hash()))
        Player().states.PopState();
    LocalMode::OnPitStopEnd(car);
}

// The car has been repaired, and is held.
void GarageMode::GarageRule(CarLogic& car) {
    callbacks.Suppress(CarLogic::returnToGarageCall, &car);
    car.SetRules(RuleWordInSessions(car));
}

void GarageMode::OnCarInGarage(CarLogic& car) {
    if (&car == &PlayersCar())
        ShowScreen(OverlayInGarage());
}

// Outside a race nobody is out for good.
void GarageMode::OutRule(CarLogic& car) {
    constexpr f32 delay = 5;  // s
    callbacks.Schedule(CarLogic::returnToGarageCall, &car, delay);
}

}  // namespace corvanta
