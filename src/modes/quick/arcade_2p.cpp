#include "modes/quick/arcade_2p.h"

#include "modes/mode_states.h"

namespace corvanta {
namespace {

constexpr f32 longestLastScreen = 30;  // s

}  // namespace

constinit const LiveCall<Arcade2P> Arcade2P::showResultsCall(&Arcade2P::ShowResults),
    Arcade2P::finishGameCall(&Arcade2P::Finish);

Arcade2P::Arcade2P(ServerOptions& gameOptions, bool isDuel)
    : ArcadeMode("Arcade2P", KeepPlayers(UseArcadeRules(gameOptions), 2)), duel(isDuel) {
    if (HasPlayers(2))
        SetUp();
}

Arcade2P::Arcade2P(Input& savedReplay) : ArcadeMode("Arcade2P", savedReplay) {
    if (!HasPlayers(2))
        return;
    SetUp();
    ShowSavedReplay(savedReplay);
}

void Arcade2P::SetUp() {
    AddOwnCalls({&showResultsCall, &finishGameCall});

    const auto finish = [this] { Finish(); };
    for (const int index : {0, 1}) {
        PlayerDriver& player = AddPlayer(CarOfPlayer(index), true);
        if (index == 0)
            AddState<ModeCallbackState>(player, "raceResults", finish);
        AddState<ReplayViewState>(player, "Replay");
        AddState<ModeCallbackState>(player, "gameOver", finish);
        AddState<ModeCallbackState>(player, "ArcadeWinner", finish);
        AddState<WaitState>(player, "gameOverWait");
        AddState<WaitState>(player, "Null");
    }
    SetUpRace();
}

void Arcade2P::Start() {
    constexpr u32 settlingSteps = 80;
    ArcadeMode::Start();
    StartRace(settlingSteps);
}

bool Arcade2P::IsMeterEmpty(const PlayerDriver& player) const {
    return meters[player.ControlledCar()->Index()].Shown() <= 0;
}

bool Arcade2P::HasReplay() const {
    return ArcadeMode::HasReplay() && !IsMeterEmpty(*drivers[0]) && !IsMeterEmpty(*drivers[1]);
}

// Handles at most one player in a step.
void Arcade2P::CheckMeters() {
    if (IsRaceOver())
        return;
    for (const auto& player : drivers) {
        if (!IsMeterEmpty(*player) || player->ControlledCar()->IsRaceOver())
            continue;
        PlayerDriver& other = OtherPlayer(*player);
        player->ControlledCar()->dynamics.ReleaseHold();
        TakeOutOfRace(*player);
        player->SetControlMode(ControlMode::Results);
        player->states.PushState(other.ControlledCar()->IsRaceOver() ? "gameOver" : "gameOverWait");
        if (duel) {
            DeclareRaceOver();
            TakeOutOfRace(other);
            other.states.PushState("ArcadeWinner");
            callbacks.Schedule(finishGameCall, this, longestLastScreen);
        }
        return StopReplay();
    }
}

void Arcade2P::TakeOutOfRace(PlayerDriver& player) {
    player.ControlledCar()->SetFinished();
    player.ReleaseControl();
    MeterOf(*player.ControlledCar()).Deactivate();
}

void Arcade2P::OnFlag(CarLogic& car) {
    constexpr f32 untilResults = 2;  // s
    StopReplay();
    MeterOf(car).Deactivate();
    if (PlayerDriver* const player = FindDriverOfCar(car)) {
        firstHome = player;
        if (const CarLogic& others = *OtherPlayer(*player).ControlledCar(); !others.IsRaceOver())
            results.AddStillDriving(others);
        CompleteResults();
        callbacks.Schedule(showResultsCall, this, untilResults);
    }
}

void Arcade2P::ShowResults() {
    if (!firstHome)
        return;
    world->state.startState = StartState::ResultsShown;
    for (const auto& player : drivers) {
        player->ReleaseControl();
        player->SetControlMode(ControlMode::Results);
    }
    PlayerDriver& addressed = duel ? *firstHome : *drivers[0];
    addressed.states.PushState(duel ? "ArcadeWinner" : "raceResults");
    OtherPlayer(addressed).states.PushState("Null");
    callbacks.Schedule(finishGameCall, this, longestLastScreen);
}

}  // namespace corvanta
