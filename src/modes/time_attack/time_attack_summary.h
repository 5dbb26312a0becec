#pragma once

#include "database/lap_records.h"

namespace corvanta {

// The best run of each local player in this session.
struct TimeAttackSummary {
    static constexpr const char* name = "timeattack_summary";

    LapRecord runs[4];
    u32 count = 0;
};
static_assert(sizeof(TimeAttackSummary) == 196);

}  // namespace corvanta
