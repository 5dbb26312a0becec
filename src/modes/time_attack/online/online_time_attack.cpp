#include "modes/time_attack/online/online_time_attack.h"

#include <algorithm>
#include <cstdio>

#include "core/debug_switches.h"
#include "core/text/text_field.h"
#include "modes/time_attack/time_attack_net.h"
#include "online/community_thread.h"

namespace corvanta {
namespace {

constexpr f32 lapEventShown = 5, masterKept = 5;  // s

bool hasSessionBegun() { return g_NTASessionInfo.GetSessionState() != NTA_NONE; }

}  // namespace

OnlineTimeAttack::OnlineTimeAttack(TimeAttackNET& timeAttack, GhostSlots& ghostSlots)
    : mode(timeAttack),
      ghosts(ghostSlots),
      peers(ghosts, ghosts.Count() - mode.Rules().remoteGhosts, mode.Rules().keepRemoteGhosts),
      upload(*ghosts.GetGhostSlot(0), chunks, NetworkSystem::GetNetGameRulesOnOff()),
      rivals(ghosts, peers.Remote(0), peers.Remote(1), chunks) {
    constexpr f32 secondsOfAMinute = 60;
    status.timeLimit = mode.Rules().timeLimit * secondsOfAMinute;
    mode.SetTrackRule(NetworkSystem::GetNetGameRulesOnOff() ? TAOptions::StrictTrackRule
                                                            : TAOptions::NoTrackRule);
}

bool OnlineTimeAttack::Join() {
    constexpr f32 statisticsTime = 600;  // s
    rivals.AwaitWorldGhost();
    peers.AnnouncePlayer(0, "unnamed0");
    connectionProblem = !RequestSharedObjects();
    NetworkSystem::CollectStats(statisticsTime);
    return !connectionProblem;
}

bool OnlineTimeAttack::RequestSharedObjects() const {
    constexpr f32 fastestAverage = 100;  // m/s
    SessionObjects* const shared = SessionObjects::current.get();
    if (!shared)
        return false;
    shared->shortestRun = f32(mode.World().racingLine.pointCount) / fastestAverage;
    return shared->Request();
}

// Waits until a run that was set just before has been shared.
OnlineTimeAttack::~OnlineTimeAttack() {
    if (!connectionProblem) {
        NetworkSystem::LobbySendStatusMessage(AllPlayersId(), NetworkSystem::LeftGame, OwnGlobalId());
        NetworkSystem::WaitUntil([this] { return !IsLinkSound() || (ShareRuns(), IsSettled()); });
        GASBufferFlush();
    }
    NetworkSystem::ResetClientState();
}

// ---- Every step

void OnlineTimeAttack::NetworkStep() {
    Exchange();
    if (connectionProblem)
        return;
    if (net.state == TANetState::Joining)
        BeginSession();
    else if (net.state == TANetState::InSession)
        StepSession();
    else if (restartAskedAt)
        StepRestart();
}

void OnlineTimeAttack::Exchange() {
    if (connectionProblem)
        return;
    if (!IsLinkSound())
        return ReportConnectionProblem();
    if (net.state == TANetState::Joining)
        return;
    PostRaceState();
    if (g_debugSwitches.networkStatistics)
        PrintStatistics();
    peers.PumpGhostStreams();
    // A reset that has begun needs the locks that sharing would ask for.
    if (!restartAskedAt || !SessionObjects::current->session.HaveLock())
        ShareRuns();
    if (!restartAskedAt)
        StartSharedClock();
    if (hasSessionBegun() &&
        NetworkSystem::GetSessionTime() - g_NTASessionInfo.GetSessionStartTime() > masterKept)
        ReleaseMaster();
}

bool OnlineTimeAttack::IsLinkSound() {
    constexpr f32 checkInterval = 2;  // s
    if (Seconds() - lastNetCheck > checkInterval) {
        lastNetCheck = Seconds();
        if (!NetworkSystem::CheckForNetErrors())
            return false;
    }
    return SessionObjects::current && NetworkSystem::GetNetResourceStatus() &&
           NetworkSystem::GetConnectionStatus() == NetworkSystem::C_Connected;
}

void OnlineTimeAttack::ReportConnectionProblem() {
    connectionProblem = true;
    mode.LoseConnection();
    NetworkSystem::SignalConnectionProblem(true);
}

void OnlineTimeAttack::ShareRuns() {
    topTen.Update();
    upload.Update();
    mode.SetResults(topTen.Table());
    lastTopTen = topTen.Table();
}

// Posts "time left;" and five times "time;name;", for the list of sessions.
void OnlineTimeAttack::PostRaceState() {
    constexpr f32 postInterval = 7;  // s
    if (Seconds() - lastRaceStatePost <= postInterval)
        return;
    lastRaceStatePost = Seconds();
    char text[256];
    size_t length = size_t(std::snprintf(text, sizeof text, "%f;", GetSessionTimeLeft().value_or(0)));
    for (const TAState::Entry& entry : status.top)
        if (length < sizeof text)
            length += size_t(
                std::snprintf(text + length, sizeof text - length, "%f;%s;", entry.time, entry.playerName));
    g_pCommunityThread->PostRaceState(text);
}

void OnlineTimeAttack::PrintStatistics() {
    constexpr f32 period = 10;  // s
    if (statisticsSince && Seconds() - *statisticsSince <= period)
        return;
    if (statisticsSince) {
        GAS()->StatsEnd();
        OutputStats();
    }
    NetworkSystem::CollectStats(0);
    statisticsSince = Seconds();
}

// ---- A timed session

// The session may already be running for the other players.
void OnlineTimeAttack::BeginSession() {
    sessionStamp = g_NTASessionInfo.GetSessionStamp();
    restartAskedAt.reset();
    net.state = TANetState::InSession;
    status.lapEvent = TAState::SessionStarted;
    topTen.BeginSession(sessionStamp);
    peers.BeginRanking();
    mode.BeginSession();
    StepSession();
}

// For a player who was paused when the session ended, the stamp is already the next session's.
void OnlineTimeAttack::StepSession() {
    constexpr f32 longestLap = 300;  // s
    if (g_NTASessionInfo.GetSessionStamp() != sessionStamp ||
        (mode.Rules().sessionMode == TAOptions::TimeLimited && GetSessionTimeLeft() == 0.0f))
        return EndSession();

    if (const LapTimes& lap = mode.CurrentCar().state.currentLap;
        lap.HasStarted() && GameClock::Time() - lap.start > longestLap)
        mode.CurrentCar().DiscountLap();
    rivals.Update();
    standing.rank = peers.OwnRank();
    UpdateSessionClock();
}

void OnlineTimeAttack::StartSharedClock() {
    SessionObjects& shared = *SessionObjects::current;
    TASessionStateObject& object = shared.session;
    if (shared.isSessionContested && IsSessionRunning()) {
        if (!object.AcquireLock())
            return;
        object.Send(g_NTASessionInfo);
        shared.isSessionContested = false;
    } else if (hasSessionBegun() || net.state != TANetState::InSession) {
        object.ReleaseWhenConfirmed();
    } else if (object.AcquireLock()) {
        TASessionInfo session = g_NTASessionInfo;
        session.SetSessionState(NTA_RUNNING);
        session.SetSessionStartTime(NetworkSystem::GetSessionTime());
        session.SetSessionEndtime(session.GetSessionStartTime() + status.timeLimit);
        object.Send(session);
    }
}

// The creator is named as master only until the session is under way.
bool OnlineTimeAttack::ReleaseMaster() {
    TAMasterObject& master = SessionObjects::current->master;
    if (master.body() == noClient)
        return master.ReleaseWhenConfirmed();
    if (master.AcquireLock())
        master.Send(noClient);
    return false;
}

void OnlineTimeAttack::UpdateSessionClock() {
    status.client = OwnGlobalId();
    setTextField(status.clientName, NetworkSystem::GetClientName());
    for (size_t place = 0; place < std::size(status.top); ++place) {
        const LapRecord& run = topTen.Table().records[place];
        status.top[place] = {.time = run.time, .isOwn = run.Name() == NetworkSystem::GetClientName()};
        setTextField(status.top[place].playerName, run.Name());
    }

    status.now = NetworkSystem::GetSessionTime();
    status.start = g_NTASessionInfo.GetSessionStartTime();
    status.end = g_NTASessionInfo.GetSessionEndtime();
    status.elapsed = hasSessionBegun() ? std::min(status.now - status.start, status.timeLimit) : 0;
    if ((status.lapEvent == TAState::SessionStarted ? status.elapsed : status.now - status.lapEventTime) >
        lapEventShown)
        status.lapEvent = TAState::NoEvent;
    const SessionObjects& shared = *SessionObjects::current;
    status.master = shared.master.body();
    status.hasSessionLock = shared.session.HaveLock();
    status.hasResultsLock = shared.results.HaveLock();
}

void OnlineTimeAttack::OnTimedLap(bool isValid) {
    status.lapEventTime = NetworkSystem::GetSessionTime();
    status.lapEvent = isValid ? TAState::ValidLap : TAState::SpoiledLap;
}

void OnlineTimeAttack::OnRunKept(LapRecord run, bool isPlayersBest) {
    setTextField(run.playerName, NetworkSystem::GetClientName());
    run.communityPlayer = OwnGlobalId();
    run.sessionStamp = sessionStamp;
    topTen.Add(run);
    peers.OfferOwnTime(run.time);
    if (!isPlayersBest)
        return;
    const GhostInfo announcement{0, run.time, Seconds()};
    ghosts.GetGhostSlot(0)->SetName(run.Name());
    peers.AnnounceGhost(announcement);
    upload.Offer(announcement, sessionStamp);
}

void OnlineTimeAttack::EndSession() {
    net.state = TANetState::SessionOver;
    status.lapEvent = TAState::NoEvent;
    peers.EndRanking();
    mode.EndTest();
}

// ---- The next one

void OnlineTimeAttack::RaceAgain() { restartAskedAt = Seconds(); }

void OnlineTimeAttack::StepRestart() {
    constexpr f32 longestReset = 30;  // s: three locks, each of which may be denied at first
    if (ResetNetworkSession()) {
        rivals.Forget();
        ghosts.ForEach(&Ghost::Reset);
        BeginSession();
    } else if (Seconds() - *restartAskedAt > longestReset) {
        ReportConnectionProblem();
    }
}

// Does one stage in each call; true when the next session may begin. The first game to ask for it clears the
// shared objects and then raises the stamp, all under the session's lock. So a game that is late can't wipe
// the next session's results, and if a game vanishes midway, another one finishes the work.
bool OnlineTimeAttack::ResetNetworkSession() {
    SessionObjects& shared = *SessionObjects::current;
    TASessionStateObject& session = shared.session;
    if (g_NTASessionInfo.GetSessionStamp() != sessionStamp)
        return session.ReleaseWhenConfirmed() && IsSettled();
    if (!session.HaveLock() && !IsSettled())
        return false;
    if (!session.AcquireLock())
        return false;

    if (shared.ghost.body().runTime != FLT_MAX) {
        if (shared.ghost.AcquireLock())
            shared.ghost.Send(NetGhostRecord::Empty());
    } else if (g_TAResults.count > 0) {
        if (shared.results.AcquireLock())
            shared.results.Send({});
    } else {
        TASessionInfo next;
        next.SetSessionStamp(sessionStamp + 1);
        session.Send(next);
    }
    return false;
}

// ---- For the HUD

std::optional<f32> OnlineTimeAttack::GetSessionTimeLeft() const {
    if (!hasSessionBegun())
        return {};
    return std::max(g_NTASessionInfo.GetSessionEndtime() - NetworkSystem::GetSessionTime(), 0.0f);
}

std::optional<i32> OnlineTimeAttack::GetOurRank() const {
    return standing.rank > 0 ? std::optional(standing.rank) : std::nullopt;
}

std::optional<f32> OnlineTimeAttack::GetWorldsFastest() const {
    const f32 time = rivals.GetWorldsFastest();
    return time < FLT_MAX ? std::optional(time) : std::nullopt;
}

std::optional<f32> OnlineTimeAttack::GetTopTime(int place) const {
    const std::span rows = topTen.Table().Rows();
    return size_t(place) < rows.size() ? std::optional(rows[size_t(place)].time) : std::nullopt;
}

}  // namespace corvanta
