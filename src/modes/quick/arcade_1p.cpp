#include "modes/quick/arcade_1p.h"

#include <algorithm>
#include <functional>

#include "database/arcade_season.h"
#include "modes/mode_states.h"

namespace corvanta {
namespace {

// The game's set-up publishes the standings, and the races write them.
template <class Change>
void changeSeason(Change change) {
    const HString key = StringRef("ArcadeSeasonInfo").hash();
    ArcadeSeasonInfo* standings;
    DataRegistry::Subscribe(key, &standings);
    std::invoke(change, *standings);
    DataRegistry::Unsubscribe(key, &standings);
}

}  // namespace

constinit const LiveCall<Arcade1P> Arcade1P::showResultsCall(&Arcade1P::ShowResults),
    Arcade1P::finishGameCall(&Arcade1P::Finish);

Arcade1P::Arcade1P(ServerOptions& gameOptions, bool isSeason)
    : ArcadeMode("Arcade1P", KeepPlayers(UseArcadeRules(gameOptions), 1)), season(isSeason) {
    if (IsReady())
        SetUp();
}

Arcade1P::Arcade1P(Input& savedReplay) : ArcadeMode("Arcade1P", savedReplay) {
    if (!HasPlayers(1))
        return;
    SetUp();
    ShowSavedReplay(savedReplay);
}

void Arcade1P::SetUp() {
    AddOwnCalls({&showResultsCall, &finishGameCall});

    PlayerDriver& player = AddPlayer(CarOfPlayer(0), true);
    AddState<ModeCallbackState>(player, "raceResults", [this] { OnResultsDone(); });
    AddState<ModeCallbackState>(player, "seasonPoints", [this] { Finish(); });
    AddState<ReplayViewState>(player, "Replay");
    AddState<BlockingState>(player, "FullReplay");
    AddState<ModeCallbackState>(player, "gameOver", [this] { Finish(); });
    SetUpRace();
}

void Arcade1P::Start() {
    constexpr u32 settlingSteps = 100;
    ArcadeMode::Start();
    if (season)
        changeSeason(&ArcadeSeasonInfo::ForgetFromRoundOn);
    StartRace(settlingSteps);
}

void Arcade1P::End() {
    CloseRace();
    ArcadeMode::End();
}

// However the race ends, it counts for the season.
void Arcade1P::CloseRace() {
    CompleteResults();
    if (!season || !results.IsComplete())
        return;
    changeSeason([this](ArcadeSeasonInfo& standings) {
        if (standings.round < ArcadeSeasonInfo::maxRaces)
            std::ranges::transform(results.Entries() | std::views::take(ArcadeSeasonInfo::scoringPlaces),
                                   standings.results[standings.round], &RaceResultEntry::driver);
    });
}

bool Arcade1P::IsMeterEmpty() { return PlayersCar().IsPlayerCar() && MeterOf(PlayersCar()).Shown() <= 0; }

void Arcade1P::AfterDrivers() {
    if (IsMeterEmpty() && !results.IsComplete())
        ShowGameOver();
}

void Arcade1P::ShowGameOver() {
    constexpr f32 longestShown = 30;  // s
    DeclareRaceOver();
    CloseRace();
    StopReplay();
    Player().states.PushState("gameOver");
    Player().SetControlMode(ControlMode::Results);
    PlayersCar().dynamics.ReleaseHold();
    Player().ReleaseControl();
    callbacks.Schedule(finishGameCall, this, longestShown);
}

void Arcade1P::LapRule(CarLogic& car, f32 time) {
    if (!IsMeterEmpty())
        ArcadeMode::LapRule(car, time);
}

void Arcade1P::OnFlag(CarLogic& car) {
    MeterOf(car).Deactivate();
    if (&car == &PlayersCar()) {
        CloseRace();
        callbacks.Schedule(showResultsCall, this, resultsDelay);
    }
}

void Arcade1P::OnResultsDone() {
    if (season)
        Player().states.PushState(PlayerQualified(ArcadeSeasonInfo::scoringPlaces) ? "seasonPoints"
                                                                                   : "gameOver");
    else
        Finish();
}

bool Arcade1P::PlayerQualified(size_t places) {
    return IsRaceOver() && !IsMeterEmpty() &&
           std::ranges::count(results.Entries() | std::views::take(places), u32(PlayersCar().state.carNumber),
                              &RaceResultEntry::carNumber) > 0;
}

}  // namespace corvanta
