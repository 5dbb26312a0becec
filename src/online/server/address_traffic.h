#pragma once

#include <map>

#include "platform/types.h"

namespace corvanta {

// Limits how much the games of one address can make a session pass on to its other members in a second. Each
// member gets all of it, and one who can't keep up would lose his connection instead of the sender. The
// traffic of a game that has left still counts.
class AddressTraffic {
public:
    static constexpr size_t maxBytesInSecond = 128 << 10;

    bool isWithinLimit(u32 address, size_t bytes, u64 sessionMicroseconds) {  // counts them
        if (const u64 now = sessionMicroseconds / 1'000'000; now != second) {
            second = now;
            heard.clear();
        }
        return (heard[address] += bytes) <= maxBytesInSecond;
    }

private:
    u64 second = 0;
    std::map<u32, size_t> heard;  // bytes, by address
};

}  // namespace corvanta
