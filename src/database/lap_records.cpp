#include "database/lap_records.h"

#include <algorithm>
#include <cstring>

namespace corvanta {

StringRef LapRecord::Name() const { return {playerName, int(strnlen(playerName, sizeof playerName - 1))}; }

std::span<const LapRecord> LapRecordTable::Rows() const {
    return {records, std::min<size_t>(count, std::size(records))};
}

bool LapRecordTable::Offer(const LapRecord& run) {
    count = u32(Rows().size());
    if (count < std::size(records))
        ++count;
    else if (!(run.time < records[count - 1].time))
        return false;
    const std::span others(records, count - 1);
    const auto place = std::ranges::upper_bound(others, run.time, {}, &LapRecord::time);
    std::move_backward(std::to_address(place), records + count - 1, records + count);
    *std::to_address(place) = run;
    return true;
}

}  // namespace corvanta
