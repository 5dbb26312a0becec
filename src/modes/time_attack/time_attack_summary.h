#pragma once

#include "database/lap_records.h"

namespace corvanta {

// Blocks of a LapRecordTable: the mode's top ten, and the screen's copy of it with the new record's name.
constexpr const char* topTenBlockName = "timeattack_results";
constexpr const char* namedTopTenBlockName = "timeattack_newresults";

// The best run of each local player in this session.
struct TimeAttackSummary {
    static constexpr const char* name = "timeattack_summary";

    LapRecord runs[4];
    u32 count = 0;
};
static_assert(sizeof(TimeAttackSummary) == 196);

}  // namespace corvanta
