#include "modes/weekend/weekend_session.h"

#include "modes/weekend/race_weekend.h"
#include "physics/car/failures.h"

namespace corvanta {

WeekendSession::WeekendSession(RaceWeekend& raceWeekend)
    : weekend(raceWeekend), world(raceWeekend.world.get()), progress(raceWeekend.progress) {}

CarLogic& WeekendSession::PlayersCar() const { return weekend.PlayersCar(); }

u32 WeekendSession::PlayersFailures() const { return allFailures; }

void WeekendSession::Begin() {
    world->state.startState = StartState::SessionBegun;
    world->ScheduleSessionStart();
    weekend.Player().SetViewedCar(&PlayersCar());
    weekend.SendPlayerToGarage();
    progress.timeRemaining = weekend.TimeRemaining();
}

void WeekendSession::BeginAgain() {
    weekend.StartSession(progress.session);
    weekend.SendPlayerToGarage();
}

void WeekendSession::GoOn() {
    if (weekend.IsPlayerInGarage())
        return;
    weekend.ShowDriving();
    weekend.Player().TakeControl();
}

void WeekendSession::Skip() {
    if (progress.overlayMode == OverlayMode::MainScreen)
        return;
    const bool isFirst = weekend.ForecastStep(progress.session) == 0;
    if (isFirst && world->state.phase == RacePhase::NotStarted)  // the weekend begins with the next one
        weekend.BeginForecastWith(Session(i32(progress.session) + 1));
    weekend.EndReplay();
    Complete();
    const u32 practiceCount = world->weekend.practiceCount;
    weekend.RewindKeepingSetup();
    world->weekend.practiceCount = practiceCount;
    weekend.callbacks.DropAll();
    weekend.FitTyres(weekend.NextSessionsWeather());
    weekend.ShowMainScreen();
}

bool WeekendSession::Offers(ModeEvent event) const {
    return event == ModeEvent::RestartSession
               ? weekend.ReplayEnabled()
               : event == ModeEvent::JumpToGarage && !PlayersCar().IsInPitSequence();
}

void WeekendSession::FetchPlayer() {
    if (!weekend.IsPlayerInGarage())
        weekend.SendPlayerToGarage();
}

void WeekendSession::GarageRule(CarLogic& car) { weekend.GarageMode::GarageRule(car); }
void WeekendSession::OutRule(CarLogic& car) { weekend.GarageMode::OutRule(car); }
void WeekendSession::OnCarInGarage(CarLogic& car) { weekend.GarageMode::OnCarInGarage(car); }

}  // namespace corvanta
