#pragma once

#include <cfloat>
#include <memory>

#include "modes/time_attack/ta_session.h"
#include "online/locked_object.h"

namespace corvanta {

// A ghost, as its owner announces it.
struct GhostInfo {
    bool IsSound() const;

    u32 index = 0;    // its slot in the owner's game
    f32 runTime = 0;  // s
    f32 setAt = 0;    // Seconds() in the owner's game
};
static_assert(sizeof(GhostInfo) == 12);

// Describes the best ghost of the session, whose data is sent in chunks.
struct NetGhostRecord {
    static constexpr u32 chunkSize = 1200, maxChunks = 15;

    static NetGhostRecord Empty();
    static u32 ChunksFor(u32 bytes) { return (bytes + chunkSize - 1) / chunkSize; }

    u32 reservedA = 0;
    GhostInfo info = {};
    u32 owner = noClient;   // global id
    f32 runTime = FLT_MAX;  // s
    u32 stamp = 1;          // rises with each ghost of a session
    u32 size = 0, chunkCount = 0;
    char name[16] = {};
    u32 reservedB = 0;
};
static_assert(sizeof(NetGhostRecord) == 56 && offsetof(NetGhostRecord, name) == 36);

using TAResultsObject = LockedObject<LapRecordTable>;
using TASessionStateObject = LockedObject<TASessionInfo>;
using TAMasterObject = LockedObject<u32>;
using SessionGhostObject = LockedObject<NetGhostRecord>;

// While a session runs, changes to it by other games are refused, and then overwritten.
bool IsSessionRunning();

// What the games of an online time attack share. It exists from entering the session to leaving it, which is
// longer than the mode does.
class SessionObjects {
public:
    static inline std::unique_ptr<SessionObjects> current;  // null outside such a session

    explicit SessionObjects(bool creator);  // waits; on failure the module's resource status is false

    bool Request();  // asks for the newest contents, and waits

    f32 shortestRun = 10;  // s; others' faster runs don't count. The mode sets it for its track
    bool isSessionContested = false;

    TAResultsObject results;       // g_TAResults
    TASessionStateObject session;  // g_NTASessionInfo
    TAMasterObject master;         // a global id
    SessionGhostObject ghost;

private:
    bool IsRunTime(f32 seconds) const;
    bool CheckTable(LapRecordTable& table) const;
    bool CheckSession(const TASessionInfo& info);
    bool CheckGhostRecord(NetGhostRecord& record) const;
};

}  // namespace corvanta
