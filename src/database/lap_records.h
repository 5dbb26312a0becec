#pragma once

#include <cfloat>
#include <cstddef>
#include <span>

#include "core/text/string_ref.h"

namespace corvanta {

// One run against the clock, as it is stored and sent.
struct LapRecord {
    StringRef Name() const;  // at most 15 characters; empty while the record waits for one

    char playerName[16] = {};
    HString team = noName;
    HString driver = noName;
    f32 time = 9999999;                           // s, of the whole run
    f32 splits[3] = {FLT_MAX, FLT_MAX, FLT_MAX};  // s, of its last lap
    u32 communityPlayer = 0xFFFFFFFF;             // in network play only
    u32 sessionStamp = 0;                         // of the session in which it was driven
};
static_assert(sizeof(LapRecord) == 48 && offsetof(LapRecord, time) == 24 &&
              offsetof(LapRecord, communityPlayer) == 40);

// The best runs on a track, fastest first.
struct LapRecordTable {
    bool Offer(const LapRecord& run);         // false when ten are at least as fast
    std::span<const LapRecord> Rows() const;  // at most ten, whatever the count says

    u32 count = 0;
    LapRecord records[10];
};
static_assert(sizeof(LapRecordTable) == 484);

}  // namespace corvanta
