// Hotseat: the race, and how the controller goes from player to player.

#include <algorithm>

#include "modes/hotseat/hotseat.h"

namespace corvanta {

// The race begins in the state in which the qualifying began. Of the qualifying, only the table and the
// players' adjustments are kept.
void Hotseat::SetUpRace() {
    StopReplay();
    const std::vector<CarLogic*> order = world->BuildRandomGrid();
    std::array<ControlOptions, ServerOptions::maxPlayers> adjustments;
    for (size_t player = 0; player < playerCount; ++player) {
        playerCars[player] = world->GetCar(i32(table.entries[player].carNumber));
        adjustments[player] = playerCars[player]->GetControlOptions();
    }
    restartSnapshot->Restore();
    for (size_t player = 0; player < playerCount; ++player) {
        playerCars[player]->SetControlOptions(adjustments[player]);
        Player().SetControlledCar(playerCars[player]);
        Player().ReleaseControl();
    }

    world->SetSessionKind(SessionKind::Race);
    PlacePlayersLast(order);
    world->weather.SetForecastStep(1, true);
    world->FitWeatherTyres(CarFilter::All);
    world->state.lapTotal = options.laps;
    flags.qualifyingIsOver = true;
    FollowTurn();
    BeginRace();
}

void Hotseat::BeginRace() {
    constexpr f32 untilStart = 7;  // s, about
    constexpr u32 settlingSteps = 80;
    Player().states.PopAllStates();
    Player().TakeControl();
    world->ScheduleStartLights(0);
    world->hotseat.changeTime = GameClock::Time() + untilStart;
    Player().states.PushState("hotseatRStart");
    StepPhysics(settlingSteps);
    MarkStart();
}

// A player who has retired counts too, and keeps his turns.
int Hotseat::PlayersRacing() const {
    return int(std::ranges::count(PlayerCars(), false, &CarLogic::HasFinished));
}

bool Hotseat::HasSuccessor() const {
    return std::ranges::any_of(
        PlayerCars(), [this](const CarLogic* car) { return car != &CurrentCar() && !car->HasFinished(); });
}

bool Hotseat::IsChangeDue() const {
    const HotseatProgress& turn = world->hotseat;
    return !IsQualifying() && turn.changeTime + turn.stint < GameClock::Time() && HasSuccessor();
}

// Comes before StepRule, which moves the time of the next change: after it no change is due any more.
void Hotseat::AfterDrivers() {
    if (IsChangeDue())
        Player().states.PushState("hotseatRChange");
}

void Hotseat::StepRule() {
    if (!IsChangeDue())
        return;
    world->hotseat.changeTime = GameClock::Time() + changeDuration / 2;
    world->hotseat.changePending = 1;
    callbacks.Schedule(releaseOutgoingPlayerCall, this, changeDuration / 2);
    callbacks.Schedule(passToNextPlayerCall, this, changeDuration / 2);
    callbacks.Schedule(handOverControlCall, this, changeDuration);
}

// For when the car of the only player who could take over has finished.
void Hotseat::CallOffChange() {
    for (const auto* call : {&releaseOutgoingPlayerCall, &passToNextPlayerCall, &handOverControlCall})
        callbacks.Suppress(*call);
    Player().states.PopAllStates();
    world->hotseat.changePending = 0;
}

// In a replay only the car changes hands: the viewer keeps his cameras.
void Hotseat::ReleaseOutgoingPlayer() {
    if (IsLive())
        Player().ReleaseControl();
    else
        Player().HandCarToAI();
}

void Hotseat::HandOverControl() {
    if (IsLive())
        Player().TakeControl();
    else
        Player().ResumeHumanDriving();
}

void Hotseat::PassToNextPlayer() {
    ReleaseOutgoingPlayer();
    AdvancePlayer();
    world->hotseat.changePending = 0;
}

bool Hotseat::CanSkipTurn() const {
    return IsQualifying() || (world->state.phase == RacePhase::Running && !world->hotseat.changePending &&
                              PlayersRacing() >= 2 && !CurrentCar().IsInPitSequence());
}

void Hotseat::SkipRaceTurn() {
    PassTurnOn();
    RestartReplay();
}

// Passes the turn on at once, without the time in which the current player is told that he will lose his car.
void Hotseat::PassTurnOn() {
    callbacks.Suppress(handOverControlCall);
    Player().states.PopAllStates();
    Player().states.PushState("hotseatPlCon");
    PassToNextPlayer();
    callbacks.Schedule(handOverControlCall, this, changeDuration / 2);
    world->hotseat.changeTime = GameClock::Time() + changeDuration / 2;
}

void Hotseat::OnFlag(CarLogic& car) {
    constexpr f32 untilResults = 2;  // s
    StopReplay();
    if (FindPlayer(car) < 0)
        return;
    if (PlayersRacing() == int(playerCount) - 1)
        earnedPodium = car.state.racePosition < podiumPlaces;

    HotseatProgress& turn = world->hotseat;
    if (PlayersRacing() == 0) {
        callbacks.DropAll();
        Player().states.PopAllStates();  // a change may be under way
        CompleteResults();
        callbacks.Schedule(raceOverCall, this, untilResults);
    } else if (turn.changePending && !HasSuccessor()) {
        CallOffChange();
    } else if (&car == &CurrentCar() && !turn.changePending) {
        if (Player().record.inputEnabled)
            turn.changeTime = GameClock::Time() - turn.stint - 2;  // overdue
        else
            PassTurnOn();  // the player was still waiting for his car
    }
}

void Hotseat::OnRaceOver() {
    Player().states.PopAllStates();
    ShowResultsTo(Player());
    Player().SetViewedCar(Leader());
}

}  // namespace corvanta
