#pragma once

#include "platform/types.h"

namespace corvanta {

// The times of one lap in seconds.
struct LapTimes {
    static constexpr f32 none = -1;

    bool HasStarted() const { return start != none; }
    bool IsValid() const { return discounted != 1 && lap != none; }

    f32 sectors[3] = {none, none, none};
    f32 lap = none;
    f32 start = none;    // on the game clock
    u32 discounted = 0;  // 1: the lap does not count
};
static_assert(sizeof(LapTimes) == 24);

}  // namespace corvanta
