#pragma once

#include <array>

#include "modes/server.h"
#include "modes/time_attack/ghost_watch.h"
#include "modes/time_attack/time_attack_summary.h"
#include "modes/time_attack/timed_run.h"

namespace corvanta {

class OnlineTimeAttack;

// Runs against the clock and against ghosts: alone, in turns of up to four players, as a career's test, or
// online. There are no replays.
class TimeAttackNET : public Server {
public:
    static TimeAttackNET* Current() { return dynamic_cast<TimeAttackNET*>(current); }  // null in other games

    // Set-up: time_attack_net.cpp. The table is the top ten so far.
    TimeAttackNET(const ServerOptions& gameOptions, const TAOptions& attackOptions,
                  const LapRecordTable& table);
    ~TimeAttackNET() override;

    // The online module calls these on entering and on leaving a session; the first waits.
    static void SetupNetworkResource(bool creator);
    static void DoLeaveRace();
    OnlineTimeAttack* Online() const { return online.get(); }  // null on one machine

    void SetCareerTarget(StringRef label, HString team);  // from the lap time of the team's first driver
    void SetTrackRule(TAOptions::TrackRule rule) { rules.trackRule = rule; }
    const TAOptions& Rules() const { return rules; }

    bool ReplayEnabled() const override { return rules.replayEnabled; }
    bool OptionEnabled(ModeEvent event) const override;
    void HandleEvent(ModeEvent event) override;

    // Results.
    void SetResults(const LapRecordTable& table);
    void CopyResultsTo(LapRecordTable& table) const { table = topTen; }
    bool HasTopTenChanged() const { return topTenChanged; }
    bool GetCareerResult(f32& best, f32& target) const;  // false, and 0, without a valid run
    bool HasTarget() const { return targetTime > 0; }
    bool HasWon() const {
        return HasTarget() && summary.runs[0].time > 0 && summary.runs[0].time < targetTime;
    }

    // Runs and turns: time_attack_runs.cpp.
    void Start() override;  // shows the top ten first
    void Update() override;
    void Idle() override;
    void RestartSession();  // all ghosts and the session's best runs are forgotten; the top ten stays
    void BeginSession();    // starts the runs of all players
    void EndTest();         // ends the runs of all players, and shows the last screen
    u32 CurrentPlayer() const { return currentPlayer; }
    CarLogic& CurrentCar() const { return *world->cars[currentPlayer]; }
    bool IsRunStarted() const { return run.IsOnOutLap(); }  // but no timed lap yet

    bool HasPits() const override { return !HasTarget(); }  // in a test the player drives through the pits
    void OnLapCompleted(CarLogic& car) override;
    void OnPitStopBegin(CarLogic& car) override;
    void OnPitStopEnd(CarLogic& car) override;

    // The screens' answers.
    void TakeNamedResults();
    void OnTopTenDone();
    void OnSummaryDone();

    // Ghosts: time_attack_ghosts.cpp. Only a player's slot is written, and only a reference slot is loaded.
    const GhostSlots& Ghosts() const { return ghosts; }
    bool HasReplay() const override { return ghosts.HasGhostData(); }
    bool IsGhostSlotSaveable(u32 slot) const;
    i32 PlayersGhostSlot() const override { return i32(currentPlayer); }
    bool WriteGhostSlot(Output& stream, StringRef profile, StringRef fileName, i32 slot) override;
    bool LoadGhostSlot(Input& stream, i32 slot) override;

    void EnterGhostWatch();  // does nothing while there is no ghost to watch
    void LeaveGhostWatch();

private:
    static ServerOptions AdjustServerOptions(const ServerOptions& gameOptions);
    HString PickGhostDriver() const;
    void AddGhosts();
    void PrepareCars();
    void AddPlayer();
    bool GoOnline();
    void ClearSummary();

    PlayerDriver& Player() const { return *drivers[0]; }
    bool IsSessionOver() const { return world->state.phase == RacePhase::Over; }
    bool IsRunning(const CarLogic& car) const { return run.IsOf(car) && !watch->IsOn(); }

    void StartRun();
    void PlaceForRun();
    void BeginOutLap();
    void BeginTimedLaps();
    void OnTimedLap(const LapTimes& lap);
    void RecordRun();
    void FinishRun();
    void RunChecks();
    void InvalidateRun();
    void AdvanceTurn();
    void NextPlayer();
    void EndTestNow();
    void ShowTopTen();
    void ShowScreen(StringRef state);

    void SetReferenceLap();

    static const LiveCall<TimeAttackNET> showTopTenCall, endCall;

    TAOptions rules;
    const u32 playerCount = options.carCount;  // the world's first cars are the players'
    u32 currentPlayer = 0;
    u32 turn = 0;  // number of turns that all players have had
    TimedRun run{rules};
    f32 targetTime = 0;  // s; of a career's test
    bool topTenChanged = false;

    GhostSlots ghosts;
    std::optional<GhostWatch> watch;  // made once all cars exist

    Published<TimeAttackSummary> summary;  // 0 s: no run yet
    Published<LapRecordTable> topTen{StringRef(topTenBlockName).hash()};
    const Subscription<LapRecordTable> namedTopTen{namedTopTenBlockName};

    std::unique_ptr<OnlineTimeAttack> online;  // last: its destructor uses the other members
};

}  // namespace corvanta
