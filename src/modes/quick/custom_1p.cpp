#include "modes/quick/custom_1p.h"

#include "modes/mode_states.h"

namespace corvanta {

constinit const LiveCall<Custom1P> Custom1P::showResultsCall(&Custom1P::ShowResults),
    Custom1P::showRetiredCall(&Custom1P::ShowRetired),
    Custom1P::showDisqualifiedCall(&Custom1P::ShowDisqualified);

Custom1P::Custom1P(ServerOptions& gameOptions)
    : CustomMode("Custom 1P", KeepPlayers(UseCustomRules(gameOptions), 1)) {
    if (IsReady())
        SetUp();
}

Custom1P::Custom1P(Input& savedReplay) : CustomMode("Custom 1P", savedReplay) {
    if (!HasPlayers(1))
        return;
    SetUp();
    ShowSavedReplay(savedReplay);
}

void Custom1P::SetUp() {
    constexpr f32 longestNotice = 100;  // s
    AddOwnCalls({&showResultsCall, &showRetiredCall, &showDisqualifiedCall});

    PlayerDriver& player = AddPlayer(CarOfPlayer(0));
    AddState<AnimationState>(player, "GridWalk", AnimationBlock::GridWalk, [this] { StartRace(); });
    AddState<AnimationState>(player, "Podium", AnimationBlock::Podium, [this] { Finish(); });
    AddState<ModeCallbackState>(player, "raceResults", [this] { End(); });
    AddState<ReplayViewState>(player, "Replay");
    AddState<ReplayViewState>(player, "FullReplay");
    AddState<TimedState>(player, "retire", longestNotice);
    AddState<TimedState>(player, "disqual", longestNotice);
    SetUpRace();
}

void Custom1P::Restart() {
    CustomMode::Restart();
    MarkStart();
}

void Custom1P::OnFlag(CarLogic& car) {
    if (FindDriverOfCar(car)) {
        CompleteResults();
        callbacks.Schedule(showResultsCall, this, resultsDelay);
    }
}

void Custom1P::ScheduleNotice(const CarLogic& car, const LiveCall<Custom1P>& call) {
    constexpr f32 delay = 5;  // s
    if (car.IsPlayerCar())
        callbacks.Schedule(call, this, delay);
}

void Custom1P::ShowNotice(StringRef stateName) {
    constexpr f32 untilResults = 4;  // s
    callbacks.Schedule(showResultsCall, this, untilResults);
    Player().states.PushState(stateName);
    CompleteResults();
}

void Custom1P::ShowResults() {
    ShowResultsTo(Player());
    Player().SetViewedCar(Leader());
}

}  // namespace corvanta
