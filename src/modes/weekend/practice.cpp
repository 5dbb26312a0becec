#include "modes/weekend/practice.h"

#include <cmath>

#include "modes/weekend/race_weekend.h"

namespace corvanta {

void Practice::SetUp() {
    static constexpr f32 lengths[] = {7200, 3600, 3600, 2700, 2700};  // s, by session
    progress.qualificationDone = 0;
    progress.canAdvanceTime = 1;
    weekend.SetUpRuns(RaceWeekend::practiceLapLimit, lengths[i32(progress.session)]);
}

void Practice::Begin() { weekend.ScheduleRuns(IsFridayTest()); }

// When time is up, a flying lap is still completed.
void Practice::StepRule() {
    if (world->state.phase != RacePhase::Running || weekend.TimeRemaining() > 0)
        return;
    bool areAllDone = true;
    for (CarLogic* car : world->cars) {
        if (car->state.zone != Zone::Track)
            EndFor(*car);
        else if (car->state.sessionPhase < SessionPhase::FlyingLap)
            car->BeginInLap();
        areAllDone &= car->state.sessionPhase == SessionPhase::Done;
    }
    progress.canAdvanceTime = 0;
    progress.playerFinished = 1;
    if (areAllDone) {
        progress.sessionFinished = 1;
        world->SetPhase(RacePhase::Over);
    }
}

// An AI car finds its way to the garage by itself.
void Practice::EndFor(CarLogic& car) {
    car.EndSession();
    if (&car != &PlayersCar())
        return;
    progress.playerFinished = 1;
    weekend.FetchPlayer();
}

void Practice::LapRule(CarLogic& car) {
    if (car.state.laps >= world->state.lapTotal || weekend.TimeRemaining() == 0)
        EndFor(car);
}

void Practice::GarageRule(CarLogic& car) {
    constexpr i32 shortestRunLaps = 2;
    constexpr f32 shortestRunTime = 70;  // s
    weekend.Refuel(car);
    if (car.state.laps >= world->state.lapTotal - shortestRunLaps ||
        weekend.TimeRemaining() < shortestRunTime)
        EndFor(car);
}

void Practice::Complete() {
    if (PlayersCar().state.bestLap.IsValid())
        ++world->weekend.practiceCount;
}

void Practice::AdvanceQuarterHour() {
    constexpr f32 quarterHour = 900;  // s
    const f32 quarters = std::trunc((GameClock::Time() - world->sessionStart) / quarterHour) + 1;
    AdvanceTime(world->sessionStart + quarters * quarterHour + 1);
}

// In the time that is skipped, each AI car has made a run, and cars that were out have come back.
void Practice::AdvanceTime(f32 time) {
    constexpr i32 mostLaps = 99;
    world->SimulateAiLaps(mostLaps, IsFridayTest());
    weekend.Callbacks().DropDue(time);
    GameClock::SetTime(time);
    for (CarLogic* car : world->cars)
        if (car->state.zone != Zone::Garage)
            car->ReturnToGarage();
    world->furniture.StandUp();
}

}  // namespace corvanta
