#include "modes/quick/spectator.h"

#include <algorithm>

#include "modes/mode_states.h"
#include "modes/rule_words.h"

namespace corvanta {
namespace {

// The player switches from car to car. When a car that he has chosen enters the pits, he is moved on to
// another.
class SpectatorViewState final : public DirectedViewState {
public:
    using DirectedViewState::DirectedViewState;

private:
    void Run(u32 pressed) override {
        const CarLogic* const viewed = owner.ViewedCar();
        owner.CycleViewedCar(pressed);
        if (owner.ViewedCar() != viewed)
            followsDirector = false;
        else if (!followsDirector && viewed && viewed->IsInPitSequence())
            owner.CycleViewedCar(CarControlBlock::ViewAhead);
        InputState::Run(pressed);
    }
};

class DemoViewState final : public DirectedViewState {
public:
    DemoViewState(StringRef name, PlayerDriver& player, Server& demo)
        : DirectedViewState(name, player), mode(demo) {}

private:
    void Run(u32 pressed) override {
        if (pressed & CarControlBlock::AnyButton)
            mode.End();
    }

    Server& mode;
};

ServerOptions& useSpectatorRules(ServerOptions& options, bool demo) {
    if (demo) {
        options.laps = 3;
        options.raceDistance = 0.05f;
        options.climate = Sunny;
    }
    options.pitLimiter = options.launchControl = 0;
    options.SetRealism(true);
    options.difficulty = 3;
    return options;
}

}  // namespace

constinit const LiveCall<Spectator> Spectator::raceOverCall(&Spectator::OnRaceOver);

Spectator::Spectator(ServerOptions& gameOptions, bool isDemo)
    : LocalMode("Spectator", useSpectatorRules(gameOptions, isDemo)), demo(isDemo) {
    if (IsReady())
        SetUp();
}

Spectator::Spectator(Input& savedReplay) : LocalMode("Spectator", savedReplay) {
    if (!IsReady())
        return;
    SetUp();
    ShowSavedReplay(savedReplay);
}

void Spectator::SetUp() {
    AddOwnCalls({&raceOverCall});
    SetUpRace();

    PlayerDriver& player = AddPlayer(*world->cars[0]);
    player.pauseAllowed = player.eventsEnabled = !demo;
    AddState<AnimationState>(player, "GridWalk", AnimationBlock::GridWalk, [this] { StartRace(); });
    AddState<AnimationState>(player, "Podium", AnimationBlock::Podium, [this] { End(); });
    AddState<ModeCallbackState>(player, "raceResults", [this] { Finish(); });
    if (demo)
        AddState<DemoViewState>(player, ViewStateName(), *this);
    else
        AddState<SpectatorViewState>(player, ViewStateName());
    AddState<ReplayViewState>(player, "Replay");
    AddState<ModeCallbackState>(
        player, "instaQuit", [this] { End(); }, ModeCallbackState::Buttons::Ignored);

    CreateRecorder();
    FillQualifyingTable();
}

void Spectator::SetUpRace() {
    world->switches.allAI = 1;
    world->switches.pitStops = 1;
    world->SetRuleFlags(CarFilter::All, ruleWords::full);
    world->SetGridOrder(world->cars);
    world->SetCarsFuel(CarFilter::All, sprintFuel);
    world->state.lapTotal = LapsOfDistance();
    if (options.raceDistance >= shortestWithStops) {
        world->switches.strategies = 1;
        world->RandomiseTeamStrategies(std::min(options.raceDistance, 1.0f));
        if (options.fuelUsage)
            world->FuelCarsForFirstStint();
    }
}

// The times are in their own order, the drivers in grid order.
void Spectator::FillQualifyingTable() {
    for (const CarLogic* car : world->cars)
        qualifying.Insert({.kind = QualifyingEntry::Timed, .time = world->GetFakeLapTime(*car).lap});
    for (const CarLogic* car : world->cars)
        qualifying.entries[car->Index()].driver = car->GetDriverName().hash();
}

void Spectator::Start() {
    constexpr u32 settlingSteps = 100;
    LocalMode::Start();
    StepPhysics(settlingSteps);
    StartRace();
}

void Spectator::StartRace() {
    constexpr f32 untilLights = 3;  // s
    Player().SetControlMode(ControlMode::Watching);
    Player().states.StartFade(startFadeTime);
    Player().states.PushState(ViewStateName());
    world->ScheduleStartLights(untilLights);
    MarkStart();
    if (demo)
        StopReplay();
}

void Spectator::Restart() {
    RestoreStart();
    UseOtherDraws();
    Player().states.PushState(ViewStateName());
}

void Spectator::LeaveReplay() {
    LocalMode::LeaveReplay();
    Update();
}

void Spectator::OnFlag(CarLogic&) {
    constexpr f32 longestWait = 90;  // s after the winner, for the others
    StopReplay();
    if (GameClock::Time() - world->phaseTime > longestWait)
        Classify();
}

void Spectator::AfterDrivers() {
    if (!results.IsComplete() && CarsRunning() == 0)
        Classify();
}

void Spectator::Classify() {
    constexpr f32 untilShown = 2;  // s
    DeclareRaceOver();
    StopReplay();
    CompleteResults();
    callbacks.Schedule(raceOverCall, this, untilShown);
}

void Spectator::OnRaceOver() {
    constexpr f32 resultsTime = 32, demoRunOut = 10;  // s
    world->state.startState = StartState::ResultsShown;
    Player().SetViewedCar(Leader());
    Player().SetControlMode(ControlMode::Watching);
    if (!demo)
        Player().states.PushState("raceResults");
    ScheduleFinish(demo ? demoRunOut : resultsTime);
}

}  // namespace corvanta
