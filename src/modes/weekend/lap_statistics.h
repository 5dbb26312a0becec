#pragma once

#include <algorithm>
#include <span>

#include "race/lap_times.h"

namespace corvanta {

struct TestDriveLapRecord {
    static constexpr int columns = 4;  // three sectors and the lap

    f32 Time(int column) const { return column < 3 ? times.sectors[column] : times.lap; }

    LapTimes times;
    f32 speeds[columns] = {};  // points of the racing line a second; 0 without a time
};
static_assert(sizeof(TestDriveLapRecord) == 40);

// The player's last laps of a test drive, the newest first.
struct LapStatistics {
    static constexpr const char* name = "TDStatistics";
    static constexpr u32 maxLaps = 6;

    void Add(const TestDriveLapRecord& lap) {
        count = std::min(count + 1, maxLaps);
        std::shift_right(laps, laps + count, 1);
        laps[0] = lap;
    }
    std::span<const TestDriveLapRecord> Laps() const { return {laps, count}; }

    u32 count = 0;
    TestDriveLapRecord laps[maxLaps];
};
static_assert(sizeof(LapStatistics) == 244);

}  // namespace corvanta
