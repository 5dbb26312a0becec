#pragma once

#include "online/network_system.h"

// The blocks of an online time attack. Times are seconds of the session's clock.
namespace corvanta {

struct TAState {
    static constexpr const char* name = "TAState";
    enum LapEvent : u32 { NoEvent, SessionStarted, ValidLap, SpoiledLap };

    struct Entry {
        f32 time = 0;  // as in a LapRecord
        char playerName[16] = {};
        bool isOwn = false;
    };

    u32 client = noClient;  // global id
    char clientName[32] = "Unknown";
    Entry top[5];
    f32 elapsed = 0, timeLimit = 0;
    f32 lapEventTime = 0;
    LapEvent lapEvent = SessionStarted;  // for 5 s
    u32 master = noClient;
    bool hasSessionLock = false, hasResultsLock = false;
    f32 now = 0, start = 0, end = 0;
};

struct TARank {
    static constexpr const char* name = "Our_rank";

    i32 rank = -1;  // from 1
};

struct TANetState {
    static constexpr const char* name = "netstate";
    enum State : u32 { Joining = 0, InSession = 3, SessionOver = 4 };

    State state = Joining;
    u32 reserved[2] = {};
};
static_assert(sizeof(TANetState) == 12);

constexpr const char* lastTopTenBlockName = "lasttimeattack_results";  // a LapRecordTable

}  // namespace corvanta
