// RaceWeekend: the practice sessions.

#include <cmath>

#include "modes/weekend/race_weekend.h"

namespace corvanta {

void RaceWeekend::SetUpPractice() {
    static constexpr f32 lengths[] = {7200, 3600, 3600, 2700, 2700};  // s, by session
    progress.qualificationDone = 0;
    progress.canAdvanceTime = 1;
    SetUpRuns(practiceLapLimit, lengths[i32(progress.session)]);
}

// When time is up, a flying lap is still completed.
void RaceWeekend::UpdatePractice() {
    if (world->state.phase != RacePhase::Running || TimeRemaining() > 0)
        return;
    bool areAllDone = true;
    for (CarLogic* car : world->cars) {
        SessionPhase& phase = car->state.sessionPhase;
        if (car->state.zone != Zone::Track)
            EndPracticeOf(*car);
        else if (phase < SessionPhase::FlyingLap)
            phase = SessionPhase::InLap;
        areAllDone &= phase == SessionPhase::Done;
    }
    progress.canAdvanceTime = 0;
    progress.playerFinished = 1;
    if (areAllDone) {
        progress.sessionFinished = 1;
        world->SetPhase(RacePhase::Over);
    }
}

// An AI car finds its way to the garage by itself.
void RaceWeekend::EndPracticeOf(CarLogic& car) {
    car.state.sessionPhase = SessionPhase::Done;
    if (&car != &PlayersCar())
        return;
    progress.playerFinished = 1;
    if (!IsPlayerInGarage())
        SendPlayerToGarage();
}

void RaceWeekend::OnPracticeLap(CarLogic& car) {
    if (car.state.laps >= world->state.lapTotal || TimeRemaining() == 0)
        EndPracticeOf(car);
}

void RaceWeekend::OnPracticeRunOver(CarLogic& car) {
    constexpr i32 shortestRunLaps = 2;
    constexpr f32 shortestRunTime = 70;  // s
    Refuel(car);
    if (car.state.laps >= world->state.lapTotal - shortestRunLaps || TimeRemaining() < shortestRunTime)
        EndPracticeOf(car);
}

void RaceWeekend::AdvanceQuarterHour() {
    constexpr f32 quarterHour = 900;  // s
    constexpr u32 settlingSteps = 80;
    if (!IsPractice(progress.session) || !progress.canAdvanceTime)
        return;
    StartSessionNow();
    const f32 quarters = std::trunc((GameClock::Time() - world->sessionStart) / quarterHour) + 1;
    AdvanceTime(world->sessionStart + quarters * quarterHour + 1);
    StepPhysics(settlingSteps);
}

// Each AI car has made a run meanwhile, and whoever was out is back.
void RaceWeekend::AdvanceTime(f32 time) {
    constexpr i32 mostLaps = 99;
    world->SimulateAiLaps(mostLaps, progress.session == Session::FridayTest);
    callbacks.DropDue(time);
    GameClock::SetTime(time);
    for (CarLogic* car : world->cars)
        if (car->state.zone != Zone::Garage)
            car->ReturnToGarage();
    world->furniture.StandUp();
}

}  // namespace corvanta
