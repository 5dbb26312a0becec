#include "online/client/session_time.h"

#include <algorithm>

namespace corvanta {

void SessionTime::Begin(u64 now, u64 sessionTime) {
    *this = {};
    lead = sessionTime - now;
    latest = sessionTime;
}

// Assumes that the server has read its clock halfway between question and answer.
void SessionTime::AddPing(u64 sent, u64 answered, u64 sessionTime) {
    const u64 roundTrip = answered - sent;
    samples[oldest] = {roundTrip, sessionTime + roundTrip / 2 - answered};
    oldest = (oldest + 1) % samples.size();
    lead = std::ranges::min(samples, {}, &Sample::roundTrip).lead;
}

u64 SessionTime::At(u64 now) const { return latest = std::max(latest, now + lead); }

}  // namespace corvanta
