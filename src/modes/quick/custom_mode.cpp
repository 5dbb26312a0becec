#include "modes/quick/custom_mode.h"

#include "modes/rule_words.h"
#include "physics/car/failures.h"

namespace corvanta {

ServerOptions& CustomMode::UseCustomRules(ServerOptions& gameOptions) {
    gameOptions.forceClimate = 1;
    gameOptions.arcade = 0;
    gameOptions.fuelUsage = gameOptions.launchControl = 0;
    gameOptions.failures = gameOptions.failuresRetire = 0;
    return gameOptions;
}

void CustomMode::SetUpRace() {
    constexpr u32 hardest = 3;
    constexpr f32 failureScale = 0.5f;

    CreateRecorder();
    world->switches.adjustments = 1;
    if (options.rules) {
        world->SetRuleFlags(CarFilter::AI, ruleWords::full);
        world->SetRuleFlags(CarFilter::Players, options.difficulty == hardest ? ruleWords::hardestForPlayers
                                                                              : ruleWords::fullForPlayers);
    } else {
        world->SetRuleFlags(CarFilter::AI, ruleWords::yellowOnly);
        world->SetRuleFlags(CarFilter::Players, ruleWords::yellowOnlyForPlayers);
    }
    if (!options.failures)
        world->SetCarsAids(CarFilter::AI, allFailures);
    world->SetCarsAidLevel(CarFilter::All, failureScale);
    world->SetGridOrder(world->cars);
}

void CustomMode::Start() {
    LocalMode::Start();
    Player().states.StartFade(startFadeTime);
    StartRace();
}

void CustomMode::StartRace() {
    constexpr u32 settlingSteps = 80;
    StepPhysics(settlingSteps);
    world->ScheduleStartLights(0);
    GiveControlToPlayers();
    MarkStart();
}

void CustomMode::Restart() {
    LocalMode::Restart();
    UseOtherDraws();
}

}  // namespace corvanta
