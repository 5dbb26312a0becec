#pragma once

#include <cfloat>
#include <memory>

#include "modes/time_attack/ta_session.h"
#include "online/locked_object.h"

// What the games of an online time attack share. It is there from entering the session to leaving it, which
// is longer than the mode.
namespace corvanta {

// A ghost, as its owner announces it.
struct GhostInfo {
    bool IsSound() const;

    u32 index = 0;    // its slot there
    f32 runTime = 0;  // s
    f32 setAt = 0;    // Seconds() there
};
static_assert(sizeof(GhostInfo) == 12);

// Describes the best ghost of the session, whose data travels in chunks, or that of the world.
struct NetGhostRecord {
    static constexpr u32 chunkSize = 1200, maxChunks = 15;
    static constexpr u32 community = 12345;  // owns a world's ghost

    static NetGhostRecord Empty(StringRef label);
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

// All four or none.
inline std::unique_ptr<TAResultsObject> g_TAResultsLAO;           // of g_TAResults
inline std::unique_ptr<TASessionStateObject> g_TASessionInfoLAO;  // of g_NTASessionInfo
inline std::unique_ptr<TAMasterObject> g_TAMasterObject;          // of g_TAMasterId
inline std::unique_ptr<SessionGhostObject> g_SessionGhostObject;  // of g_SessionGhostRecord

inline u32 g_TAMasterId = noClient;  // global id
inline NetGhostRecord g_SessionGhostRecord;
inline NetGhostRecord g_WorldGhostRecord;  // never leaves this game
constexpr StringRef sessionGhostLabel = "SESSION GHOST", worldGhostLabel = "WORLD GHOST";

// Others' runs that are faster are impossible, and don't count. The mode sets it for its track.
inline f32 g_shortestRun = 10;  // s

// While a session runs, what another writes over it is refused, and then replaced.
bool IsSessionRunning();
inline bool g_isSessionContested = false;

void SetUpSessionObjects(bool creator);  // waits; on failure the module's resource status is false
void ReleaseSessionObjects();
bool RequestSessionObjects();  // their newest contents; waits

}  // namespace corvanta
