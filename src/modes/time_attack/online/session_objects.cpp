#include "modes/time_attack/online/session_objects.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/text/text_field.h"

namespace corvanta {
namespace {

bool isRunTime(f32 seconds) { return std::isfinite(seconds) && seconds >= g_shortestRun; }

// Impossible runs are dropped. A row without a name would ask the player for one.
bool checkTable(LapRecordTable& table) {
    if (table.count > std::size(table.records))
        return false;
    LapRecord* const end = std::remove_if(table.records, table.records + table.count,
                                          [](const LapRecord& run) { return !isRunTime(run.time); });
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

// While a session runs nobody changes it, or he could end it for the others.
bool checkSession(TASessionInfo& session) {
    constexpr f32 longest = 3601;  // s
    g_isSessionContested =
        IsSessionRunning() && std::memcmp(&session, &g_NTASessionInfo, sizeof session) != 0;
    if (IsSessionRunning())
        return false;
    const NetworkTAStates state = session.GetSessionState();
    const f32 start = session.GetSessionStartTime(), length = session.GetSessionEndtime() - start;
    return state <= NTA_SUMMARY_LOBBY && std::isfinite(start) && start >= 0 && length >= 0 &&
           length <= longest;
}

bool checkGhostRecord(NetGhostRecord& record) {
    record.reservedA = record.reservedB = 0;
    makePrintable(record.name);
    return record.info.IsSound() && isRunTime(record.runTime) && record.owner <= noClient &&
           record.size <= NetGhostRecord::maxChunks * NetGhostRecord::chunkSize &&
           record.chunkCount == NetGhostRecord::ChunksFor(record.size);
}

template <class Body>
std::unique_ptr<LockedObject<Body>> shared(StringRef name, Body& mirror,
                                           const std::type_identity_t<Body>& first, bool (*check)(Body&),
                                           bool creator) {
    mirror = first;
    auto object = std::make_unique<LockedObject<Body>>(name, first, check, &mirror);
    object->SetUp(creator);
    return object;
}

}  // namespace

bool GhostInfo::IsSound() const { return std::isfinite(runTime) && std::isfinite(setAt); }

NetGhostRecord NetGhostRecord::Empty(StringRef label) {
    NetGhostRecord record;
    setTextField(record.name, label);
    return record;
}

bool IsSessionRunning() {
    constexpr f32 clockTolerance = 5;  // s by which the games' clocks may differ at its end
    return g_NTASessionInfo.GetSessionState() == NTA_RUNNING &&
           NetworkSystem::GetSessionTime() < g_NTASessionInfo.GetSessionEndtime() - clockTolerance;
}

void SetUpSessionObjects(bool creator) {
    const u32 master = creator ? g_Clients[NetworkSystem::GetMyClientId()].globalId : noClient;
    g_TAResultsLAO = shared("TAresults", g_TAResults, {}, checkTable, creator);
    g_TASessionInfoLAO = shared("TASessionState", g_NTASessionInfo, {}, checkSession, creator);
    g_TAMasterObject = shared<u32>(
        "TA_MasterObject", g_TAMasterId, master, [](u32& id) { return id <= noClient; }, creator);
    g_SessionGhostObject = shared("SessionGhostLAO", g_SessionGhostRecord,
                                  NetGhostRecord::Empty(sessionGhostLabel), checkGhostRecord, creator);
}

void ReleaseSessionObjects() {
    g_TAResultsLAO.reset();
    g_TASessionInfoLAO.reset();
    g_TAMasterObject.reset();
    g_SessionGhostObject.reset();
}

bool RequestSessionObjects() {
    if (!g_TAResultsLAO || !NetworkSystem::GetNetResourceStatus())
        return false;
    g_TAMasterObject->Request();
    g_SessionGhostObject->Request();
    g_TAResultsLAO->DebugObjLog("TimeAttack ReqObj");
    g_TAResultsLAO->Request();
    if (!NetworkSystem::WaitForObjectDelivery(true))
        return false;
    g_TAResultsLAO->DebugObjLog("TimeAttack ReqObj complete");
    return true;
}

}  // namespace corvanta
