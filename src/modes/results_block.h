#pragma once

#include <algorithm>
#include <span>

#include "world/server_options.h"

namespace corvanta {

// One car's line of a classification. Distances are in points of the racing line.
struct RaceResultEntry {
    enum Status : i32 {
        Classified = 1,
        Retired = 2,
        Disqualified = 3,  // also a player who was still out when the results were completed
    };

    const char* StatusName() const {
        return status == Classified ? "classified" : status == Retired ? "retired" : "disqualified";
    }

    u32 carNumber = 0;
    HString driver = noName;  // hash of the driver's name
    HString team = noName;
    u32 gridSlot = 0;
    i32 laps = 0;
    Status status = Classified;
    f32 time = 0;  // s since the start
    f32 distance = 0;
    f32 distanceDriven = 0;
    i32 reason = 0;  // of the retirement or disqualification
    i32 lapsBeforeProjection = 0;
};

// A race's classification, published as "results". It is in order once the race is over.
struct ResultsBlock {
    static constexpr const char* name = "results";

    std::span<RaceResultEntry> Entries() { return {entries, count}; }
    std::span<const RaceResultEntry> Entries() const {  // safe for any count that a reader finds
        return {entries, size_t(std::clamp(i32(count), 0, i32(std::size(entries))))};
    }

    RaceResultEntry entries[ServerOptions::maxEntries];
    u32 count = 0;
};
static_assert(sizeof(RaceResultEntry) == 44 && sizeof(ResultsBlock) == 884);

}  // namespace corvanta
