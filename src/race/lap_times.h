#pragma once

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/types.h"

namespace corvanta {

// The times of one lap in seconds.
struct LapTimes {
    static constexpr f32 none = -1;

    bool HasStarted() const { return start != none; }
    bool IsValid() const { return discounted != 1 && lap != none; }
    bool IsFinite() const {
        return std::ranges::all_of(std::array{sectors[0], sectors[1], sectors[2], lap, start},
                                   [](f32 time) { return std::isfinite(time); });
    }
    bool operator==(const LapTimes&) const = default;

    f32 sectors[3] = {none, none, none};
    f32 lap = none;
    f32 start = none;    // on the game clock
    u32 discounted = 0;  // 1: the lap does not count
};
static_assert(sizeof(LapTimes) == 24);

}  // namespace corvanta
