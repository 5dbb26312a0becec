#include "modes/quick/custom_2p.h"

#include "modes/mode_states.h"

namespace corvanta {

constinit const LiveCall<Custom2P> Custom2P::showResultsCall(&Custom2P::ShowResults);
constinit const Custom2P::CallForEach Custom2P::showRetiredCalls = {LiveCall(&Custom2P::ShowRetired<0>),
                                                                    LiveCall(&Custom2P::ShowRetired<1>)};
constinit const Custom2P::CallForEach Custom2P::showDisqualifiedCalls = {
    LiveCall(&Custom2P::ShowDisqualified<0>), LiveCall(&Custom2P::ShowDisqualified<1>)};

Custom2P::Custom2P(ServerOptions& gameOptions)
    : CustomMode("Custom 2P", KeepPlayers(UseCustomRules(gameOptions), 2)) {
    if (HasPlayers(2))
        SetUp();
}

Custom2P::Custom2P(Input& savedReplay) : CustomMode("Custom 2P", savedReplay) {
    if (!HasPlayers(2))
        return;
    SetUp();
    ShowSavedReplay(savedReplay);
}

void Custom2P::SetUp() {
    constexpr f32 untilPopped = 100000;  // s
    AddOwnCalls({&showResultsCall, &showRetiredCalls[0], &showRetiredCalls[1], &showDisqualifiedCalls[0],
                 &showDisqualifiedCalls[1]});

    for (const int index : {0, 1}) {
        PlayerDriver& player = AddPlayer(CarOfPlayer(index));
        AddState<TimedState>(player, "retire", untilPopped);
        AddState<TimedState>(player, "disqual", untilPopped);
        AddState<TimedState>(player, "homeFirst", untilPopped);
        AddState<ReplayViewState>(player, "Replay");
    }
    AddState<AnimationState>(*drivers[0], "Podium", AnimationBlock::Podium, [this] { Finish(); });
    AddState<ModeCallbackState>(*drivers[0], "raceResults", [this] { OnResultsDone(); });
    SetUpRace();
}

void Custom2P::Start() {
    world->state.startState = StartState::SharedStart;
    CustomMode::Start();
}

bool Custom2P::IsOthersRaceOver(const PlayerDriver& player) const {
    return OtherPlayer(player).ControlledCar()->IsRaceOver();
}

bool Custom2P::HasReplay() const {
    return CustomMode::HasReplay() && !IsRaceOver() && !IsOthersRaceOver(*drivers[0]) &&
           !IsOthersRaceOver(*drivers[1]);
}

void Custom2P::OnFlag(CarLogic& car) {
    constexpr f32 untilResults = 2;  // s
    PlayerDriver* const player = FindDriverOfCar(car);
    if (!player)
        return;
    if (IsOthersRaceOver(*player)) {
        EndRace(untilResults);
    } else {
        earnedPodium = car.state.racePosition < podiumPlaces;
        player->states.PushState("homeFirst");
    }
    player->ReleaseControl();
}

void Custom2P::ScheduleNotice(const CarLogic& car, const CallForEach& calls) {
    constexpr f32 delay = 5;  // s
    if (const PlayerDriver* const player = FindDriverOfCar(car))
        callbacks.Schedule(calls[DriverIndexOf(player)], this, delay);
}

void Custom2P::ShowNotice(PlayerDriver& player, StringRef stateName) {
    constexpr f32 noticeTime = 4;  // s
    if (world->state.startState == StartState::ResultsShown)
        return;
    player.states.PushState(stateName);
    callbacks.Schedule(PlayerDriver::releaseControlCall, &player, noticeTime);
    if (IsOthersRaceOver(player) && !results.IsComplete())
        EndRace(noticeTime);
}

void Custom2P::EndRace(f32 untilResults) {
    CompleteResults();
    callbacks.Schedule(showResultsCall, this, untilResults);
}

void Custom2P::ShowResults() {
    for (const auto& player : drivers) {
        player->ReleaseControl();
        player->states.PopAllStates();
    }
    ShowResultsTo(*drivers[0]);
    drivers[0]->SetViewedCar(Leader());
}

}  // namespace corvanta
