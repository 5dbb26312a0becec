#include "modes/time_attack/online/session_objects.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/text/text_field.h"

namespace corvanta {

bool GhostInfo::IsSound() const { return std::isfinite(runTime) && std::isfinite(setAt); }

NetGhostRecord NetGhostRecord::Empty() {
    NetGhostRecord record;
    setTextField(record.name, "SESSION GHOST");
    return record;
}

bool IsSessionRunning() {
    constexpr f32 clockTolerance = 5;  // s by which the games' clocks may differ at the session's end
    return g_NTASessionInfo.GetSessionState() == NTA_RUNNING &&
           NetworkSystem::GetSessionTime() < g_NTASessionInfo.GetSessionEndtime() - clockTolerance;
}

SessionObjects::SessionObjects(bool creator)
    : results(
          "TAresults", {}, [this](LapRecordTable& table) { return CheckTable(table); }, &g_TAResults),
      session(
          "TASessionState", {}, [this](TASessionInfo& info) { return CheckSession(info); },
          &g_NTASessionInfo),
      master("TA_MasterObject", creator ? g_Clients[NetworkSystem::GetMyClientId()].globalId : noClient,
             [](u32& id) { return id <= noClient; }),
      ghost("SessionGhostLAO", NetGhostRecord::Empty(),
            [this](NetGhostRecord& record) { return CheckGhostRecord(record); }) {
    g_TAResults = {};
    g_NTASessionInfo = {};
    results.SetUp(creator);
    session.SetUp(creator);
    master.SetUp(creator);
    ghost.SetUp(creator);
}

bool SessionObjects::Request() {
    if (!NetworkSystem::GetNetResourceStatus())
        return false;
    master.Request();
    ghost.Request();
    results.DebugObjLog("TimeAttack ReqObj");
    results.Request();
    if (!NetworkSystem::WaitForObjectDelivery(true))
        return false;
    results.DebugObjLog("TimeAttack ReqObj complete");
    return true;
}

bool SessionObjects::IsRunTime(f32 seconds) const { return std::isfinite(seconds) && seconds >= shortestRun; }

// Impossible runs are dropped. A row without a name would make the screen ask the player for one.
bool SessionObjects::CheckTable(LapRecordTable& table) const {
    if (table.count > std::size(table.records))
        return false;
    LapRecord* const end = std::remove_if(table.records, table.records + table.count,
                                          [this](const LapRecord& run) { return !IsRunTime(run.time); });
    table.count = u32(end - table.records);
    const std::span rows(table.records, table.count);
    for (LapRecord& run : rows) {
        makePrintable(run.playerName);
        if (run.Name().empty() ||
            !std::ranges::all_of(run.splits, [](f32 time) { return std::isfinite(time); }))
            return false;
    }
    std::ranges::fill(std::span(table.records).subspan(table.count), LapRecord());
    return std::ranges::is_sorted(rows, {}, &LapRecord::time);
}

// While a session runs, no game may change it, or it could end the session for the others.
bool SessionObjects::CheckSession(const TASessionInfo& info) {
    constexpr f32 longest = 3601;  // s
    isSessionContested = IsSessionRunning() && std::memcmp(&info, &g_NTASessionInfo, sizeof info) != 0;
    if (IsSessionRunning())
        return false;
    const f32 start = info.GetSessionStartTime(), length = info.GetSessionEndtime() - start;
    return info.GetSessionState() <= NTA_SUMMARY_LOBBY && std::isfinite(start) && start >= 0 && length >= 0 &&
           length <= longest;
}

bool SessionObjects::CheckGhostRecord(NetGhostRecord& record) const {
    record.reservedA = record.reservedB = 0;
    makePrintable(record.name);
    return record.info.IsSound() && IsRunTime(record.runTime) && record.owner <= noClient &&
           record.size <= NetGhostRecord::maxChunks * NetGhostRecord::chunkSize &&
           record.chunkCount == NetGhostRecord::ChunksFor(record.size);
}

}  // namespace corvanta
