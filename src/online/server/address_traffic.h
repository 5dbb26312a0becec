#pragma once

#include <map>

#include "platform/types.h"

namespace corvanta {

// How much the games of each address have the others of a session hear in a second. Each of them gets all of
// it, and who can't take it would lose his connection in the place of those who sent it. What a game that has
// left made them hear still counts.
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
