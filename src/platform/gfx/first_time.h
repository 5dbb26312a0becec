#pragma once

#include <atomic>

#include "platform/types.h"

namespace platform {

// What comes again and again is said on the console once.
class FirstTime {
public:
    // Whether this number, below 256, hasn't been asked for before.
    bool operator()(u32 number = 0) {
        const u64 bit = u64(1) << number % 64;
        return !(met[number / 64 % 4].fetch_or(bit) & bit);
    }

private:
    std::atomic<u64> met[4] = {};
};

}  // namespace platform
