#pragma once

#include <array>

#include "platform/types.h"

namespace corvanta {

// Estimates a session's time from the quickest of the last pings. All values are microseconds; `now` may be
// by any clock of the game, but always by the same one.
class SessionTime {
public:
    void Begin(u64 now, u64 sessionTime);  // holds until the first ping
    void AddPing(u64 sent, u64 answered, u64 sessionTime);
    u64 At(u64 now) const;  // never less than it has returned before

private:
    struct Sample {
        u64 roundTrip = ~u64(0);
        u64 lead = 0;  // of the session's time over the game's clock, modulo 2^64
    };

    std::array<Sample, 8> samples;
    size_t oldest = 0;
    u64 lead = 0;
    mutable u64 latest = 0;
};

}  // namespace corvanta
