// TimeAttackNET: runs, what spoils them, turns, and the end of a session.

#include <utility>

#include "modes/time_attack/online/online_time_attack.h"
#include "modes/time_attack/time_attack_net.h"

namespace corvanta {

constinit const LiveCall<TimeAttackNET> TimeAttackNET::showTopTenCall(&TimeAttackNET::ShowTopTen),
    TimeAttackNET::endCall(&TimeAttackNET::End);

void TimeAttackNET::Start() {
    constexpr f32 fadeTime = 1;  // s
    Server::Start();
    Player().states.StartFade(fadeTime);
    ShowScreen("TATopTen");
}

void TimeAttackNET::Update() {
    if (online && State() == ModeState::Running)
        online->NetworkStep();
    if (State() != ModeState::Running)
        return;
    StepRace();
    UpdateDrivers();
    ghosts.ForEach(&Ghost::Update);
    if (watch->IsOn())
        watch->Update();
    else
        RunChecks();
}

void TimeAttackNET::Idle() {
    if (online)
        online->Exchange();
}

// Behind the screen the AI drives the player's car.
void TimeAttackNET::ShowScreen(StringRef state) {
    PlayerDriver& player = Player();
    run.End();
    player.eventsEnabled = true;
    player.states.PopAllStates();
    player.ReleaseControl();
    player.SetControlMode(ControlMode::Results);
    player.states.PushState(state);
}

// A call that comes due during a ghost watch is pending again after it.
void TimeAttackNET::ShowTopTen() {
    if (!watch->IsOn())
        ShowScreen("TATopTen");
}

void TimeAttackNET::OnTopTenDone() {
    LeaveGhostWatch();
    AdvanceTurn();
}

void TimeAttackNET::OnSummaryDone() {
    if (rules.restartAfterSummary)
        RestartSession();
    else
        End();
}

void TimeAttackNET::RestartSession() {
    LeaveGhostWatch();
    restartSnapshot->Restore();
    ghosts.ForEach(&Ghost::Reset);
    BeginSession();
}

void TimeAttackNET::BeginSession() {
    run.End();
    ClearSummary();
    turn = currentPlayer = 0;
    Player().SetCar(&CurrentCar());
    world->SetPhase(RacePhase::Running);
    world->ResetRaceOrderHistory();
    restartSnapshot->Capture();
    StartRun();
}

void TimeAttackNET::AdvanceTurn() {
    run.End();
    callbacks.DropAll();
    if (world->state.phase == RacePhase::NotStarted)
        return BeginSession();
    if (rules.sessionMode == TAOptions::TurnLimited && turn + 1 >= rules.turnLimit &&
        currentPlayer + 1 == playerCount)
        return EndTest();
    NextPlayer();
    StartRun();
}

void TimeAttackNET::NextPlayer() {
    Player().ReleaseControl();
    world->ResetCar(CurrentCar());
    currentPlayer = (currentPlayer + 1) % playerCount;
    turn += currentPlayer == 0;
    Player().SetCar(&CurrentCar());
}

void TimeAttackNET::StartRun() {
    PlayerDriver& player = Player();
    player.states.PopAllStates();
    ghosts.ForEach(&Ghost::Stop);
    PlaceForRun();
    if (playerCount > 1)
        player.states.PushState("TAPlayerBan");
    player.eventsEnabled = true;
    player.TakeControl();
    BeginOutLap();
}

// The HUD takes the turn from the car's lap count, so that is set here, whatever the AI has driven behind the
// screens.
void TimeAttackNET::PlaceForRun() {
    constexpr i32 runUpPoints = 600;
    constexpr u32 settlingSteps = 100;
    CarLogic& car = CurrentCar();
    world->ResetCar(car);
    world->furniture.StandUp();
    world->PlaceCarBehindStartLine(car, runUpPoints);
    car.CountLapsFrom(i32(turn * rules.lapsPerRun) - 1);
    car.DiscountLap();

    const auto wasPaused = std::exchange(physics->paused, false);
    car.dynamics.SetControls({});
    car.dynamics.Hold();
    StepPhysics(settlingSteps);
    car.dynamics.ReleaseHold();
    physics->paused = wasPaused;
}

// A new best becomes the reference only now, because the HUD had to compare its finish with the old one.
void TimeAttackNET::BeginOutLap() {
    run.Begin(CurrentCar());
    SetReferenceLap();
}

void TimeAttackNET::OnLapCompleted(CarLogic& car) {
    if (car.ghost && car.state.laps >= i32(rules.lapsPerRun))
        ghosts.GetGhostSlot(u32(car.Index()) - playerCount)->DetachCar();
    if (!IsRunning(car))
        return;
    if (HasTarget())
        world->state.referenceLap = {.lap = targetTime};
    if (run.IsOnOutLap())
        BeginTimedLaps();
    else
        OnTimedLap(car.state.lastLap);
}

void TimeAttackNET::BeginTimedLaps() {
    run.BeginTimedLaps();
    if (!rules.ghostsOff)
        ghosts.ArmGhosts(ghosts.ChooseGhosts(rules.ghostSelection, currentPlayer, playerCount));
    if (run.IsSpoiled())  // on the out lap
        InvalidateRun();
}

void TimeAttackNET::OnTimedLap(const LapTimes& lap) {
    run.AddLap(lap);
    if (online)
        online->OnTimedLap(!run.IsSpoiled());
    if (run.HasAllLaps())
        FinishRun();
    else if (run.IsSpoiled())
        InvalidateRun();
}

void TimeAttackNET::FinishRun() {
    constexpr f32 runOut = 1;  // s before the top ten
    if (!run.IsSpoiled())
        RecordRun();
    ghosts.ForEach(&Ghost::StopRecording);

    const bool isLastTurn = rules.sessionMode == TAOptions::TurnLimited && turn + 1 >= rules.turnLimit;
    if ((HasWon() && rules.lapsPerRun == 1) || (rules.continuousTurns && isLastTurn)) {
        EndTest();
    } else if (rules.continuousTurns) {
        ++turn;
        BeginOutLap();
        BeginTimedLaps();  // at once
    } else {
        run.End();
        CurrentCar().SubtractLaps(1);
        CurrentCar().DiscountLap();
        Player().eventsEnabled = false;
        ghosts.ForEach(&Ghost::Stop);
        callbacks.Schedule(showTopTenCall, this, runOut);
    }
}

// Without a network session, the run's record waits for a name from the top ten's screen.
void TimeAttackNET::RecordRun() {
    const LapRecord record = run.Record();
    ghosts.GetGhostSlot(currentPlayer)->CommitIfBetter();
    LapRecord& best = summary.runs[currentPlayer];
    const bool isBest = best.time == 0 || record.time < best.time;
    if (isBest)
        best = record;
    if (online)
        online->OnRunKept(record, isBest);
    else
        topTenChanged |= topTen.Offer(record);
}

void TimeAttackNET::RunChecks() {
    CarLogic& car = CurrentCar();
    if (run.IsOver()) {
        if (car.dynamics.IsAtRest())
            car.ResetOntoTrack();
        return;
    }
    if (run.BreaksTrackRule(Player().IsCarHumanDriven()))
        InvalidateRun();
    if (!run.IsOver() && run.NeedsRecovery()) {
        if (rules.handOverOnFailure)
            return AdvanceTurn();
        InvalidateRun();
        car.ResetOntoTrack();
    }
    if (!run.IsOver() && run.EndsByDamage())
        EndTestNow();
}

void TimeAttackNET::InvalidateRun() {
    run.Spoil();
    ghosts.GetGhostSlot(currentPlayer)->StopRecording();
    if (rules.lapsPerRun > 1)
        EndTestNow();
}

void TimeAttackNET::OnPitStopBegin(CarLogic& car) {
    if (!IsRunning(car))
        return;
    Player().ReleaseControl();
    InvalidateRun();
}

void TimeAttackNET::OnPitStopEnd(CarLogic& car) {
    if (!IsRunning(car))
        return;
    Player().TakeControl();
    InvalidateRun();
}

void TimeAttackNET::EndTestNow() {
    ghosts.ForEach(&Ghost::StopRecording);
    ShowScreen("TestEnded");
}

void TimeAttackNET::EndTest() {
    ghosts.ForEach(&Ghost::StopRecording);
    callbacks.DropAll();
    if (!IsSessionOver())
        world->SetPhase(RacePhase::Over);
    ShowScreen(online ? "TANetSummary" : !HasTarget() ? "TASummary" : HasWon() ? "TestWon" : "TestEnded");
}

}  // namespace corvanta
