#pragma once

#include <array>

#include "database/lap_records.h"

namespace corvanta {

enum NetworkTAStates : u32 {
    NTA_NONE = 0,  // the first client that holds the session's lock starts one
    NTA_RUNNING = 1,
    NTA_SUMMARY_RESTART = 3,  // it has ended, and the players race again
    NTA_SUMMARY_LOBBY = 4,    // it has ended, and the players return to the lobby
};

// The timed session that all clients of a network time attack share, as it is sent. Times are the network
// session's, in seconds.
class TASessionInfo {
public:
    NetworkTAStates GetSessionState() const { return state; }
    void SetSessionState(NetworkTAStates value) { state = value; }
    f32 GetSessionStartTime() const { return start; }
    void SetSessionStartTime(f32 time) { start = time; }
    f32 GetSessionEndtime() const { return end; }  // 0 while none was set
    void SetSessionEndtime(f32 time) { end = time; }
    u32 GetSessionStamp() const { return stamp; }  // goes into every run of the session
    void SetSessionStamp(u32 value) { stamp = value; }

private:
    NetworkTAStates state = NTA_NONE;
    f32 start = 0, end = 0;
    u32 stamp = 0;
};
static_assert(sizeof(TASessionInfo) == 16);

inline TASessionInfo g_NTASessionInfo;
inline LapRecordTable g_TAResults;  // of the network session

// The best run of every client of a network session, fastest first.
class SessionRanking {
public:
    static constexpr u32 nobody = 65535;
    static constexpr f32 noTime = 360000;  // s

    SessionRanking() { Reset(); }

    void Reset();
    void Insert(u32 client, f32 time);  // replaces the client's last run; comes after equal times
    void Remove(u32 client);

    // Only the first 16 are ranked.
    i32 RankOf(u32 client) const;  // from 1; -1 for the others
    f32 TimeOf(u32 client) const;

private:
    std::array<u32, 20> clients;
    std::array<f32, 20> times;
};
static_assert(sizeof(SessionRanking) == 160);

}  // namespace corvanta
