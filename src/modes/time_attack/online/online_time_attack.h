#pragma once

#include <optional>

#include "core/published.h"
#include "core/time.h"
#include "modes/time_attack/online/best_run_upload.h"
#include "modes/time_attack/online/rival_ghosts.h"
#include "modes/time_attack/online/shared_top_ten.h"
#include "modes/time_attack/online/ta_state.h"

namespace corvanta {

class TimeAttackNET;

// The online part of a time attack. Everybody drives alone; the games share a timed session with its top ten
// and its best ghost. No game leads: the one that gets a lock does what is due. When this object is
// destroyed, the game leaves the module's session.
class OnlineTimeAttack {
public:
    static constexpr u32 rivalSlots = 2;  // the last ghosts: the session's best run, and the world's

    OnlineTimeAttack(TimeAttackNET& timeAttack, GhostSlots& ghostSlots);  // the module must be in a session
    ~OnlineTimeAttack();

    bool Join();  // waits for the shared objects; false when that fails

    void NetworkStep();  // before each step of the mode
    void Exchange();     // the part of NetworkStep that goes on while the mode is paused

    void OnTimedLap(bool isValid);
    void OnRunKept(LapRecord run, bool isPlayersBest);
    void RaceAgain();  // from the summary

    // For the HUD; times in seconds.
    std::optional<f32> GetSessionTimeLeft() const;  // none until the session has begun
    std::optional<i32> GetOurRank() const;          // from 1
    std::optional<f32> GetWorldsFastest() const;
    std::optional<f32> GetTopTime(int place) const;  // from 0

private:
    bool RequestSharedObjects() const;
    bool IsLinkSound();
    void ReportConnectionProblem();
    void ShareRuns();
    bool IsSettled() const { return topTen.IsSettled() && upload.IsSettled(); }
    void PostRaceState();
    void PrintStatistics();

    void BeginSession();
    void StepSession();
    void StartSharedClock();
    bool ReleaseMaster();
    void UpdateSessionClock();
    void EndSession();
    void StepRestart();
    bool ResetNetworkSession();

    TimeAttackNET& mode;
    GhostSlots& ghosts;
    TimeAttackNetHandler peers;
    GhostChunks chunks;
    SharedTopTen topTen;
    BestRunUpload upload;
    RivalGhosts rivals;

    u32 sessionStamp = 0;  // of the timed session that this player is in
    bool connectionProblem = false;

    // By Seconds().
    std::optional<f32> restartAskedAt, statisticsSince;
    f32 lastNetCheck = Seconds(), lastRaceStatePost = Seconds();

    Published<TAState> status;
    Published<TARank> standing;
    Published<TANetState> net;
    Published<LapRecordTable> lastTopTen{StringRef(lastTopTenBlockName).hash()};
};

}  // namespace corvanta
