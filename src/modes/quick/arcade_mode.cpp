#include "modes/quick/arcade_mode.h"

#include "modes/rule_words.h"

namespace corvanta {

ServerOptions& ArcadeMode::UseArcadeRules(ServerOptions& gameOptions) {
    gameOptions.arcade = 1;
    gameOptions.laps = 3;
    gameOptions.climate = Sunny;
    gameOptions.difficulty = 3;
    gameOptions.antiLock = 1;
    gameOptions.pitLimiter = gameOptions.launchControl = 0;
    gameOptions.SetRealism(false);
    return gameOptions;
}

void ArcadeMode::SetUpRace() {
    CreateRecorder();
    meters.reserve(world->cars.size());
    for (CarLogic* car : world->cars)
        meters.emplace_back(*car, u32(options.difficulty));
    world->SetRuleFlags(CarFilter::AI, ruleWords::yellowOnly);
    world->SetRuleFlags(CarFilter::Players, ruleWords::arcadeForPlayers);
    world->SetGridOrder(world->cars);
}

void ArcadeMode::StartRace(u32 settlingSteps) {
    Player().states.StartFade(startFadeTime);
    StepPhysics(settlingSteps);
    world->ScheduleArcadeStart();
    GiveControlToPlayers();
    MarkStart();
}

void ArcadeMode::Restart() {
    LocalMode::Restart();
    for (ArcadeCarMeter& meter : meters)
        meter.Reset();
}

void ArcadeMode::AfterPhysics() {
    for (ArcadeCarMeter& meter : meters)
        meter.Update();
    for (const auto& driver : drivers)
        MeterOf(*driver->ControlledCar()).WriteToHud(*driver);
}

void ArcadeMode::OnPitStopEnd(CarLogic& car) {
    LocalMode::OnPitStopEnd(car);
    if (car.IsPlayerCar() && !car.IsRaceOver())
        MeterOf(car).SetValue(ArcadeCarMeter::full);
}

}  // namespace corvanta
