#pragma once

#include <atomic>

#include "platform/types.h"

namespace platform {

// Lets a message that would come again and again appear on the console only once.
class FirstTime {
public:
    // True the first time that this number, below 256, is given.
    bool operator()(u32 number = 0) {
        const u64 bit = u64(1) << number % 64;
        return !(met[number / 64 % 4].fetch_or(bit) & bit);
    }

private:
    std::atomic<u64> met[4] = {};
};

}  // namespace platform
