#pragma once

#include <cmath>

#include "platform/types.h"

namespace corvanta {

// Tells whether the race's clock has leapt, forwards or back, since the last call.
class ClockWatch {
public:
    bool HasJumped(f32 now) {
        constexpr f32 longestStep = 0.1f;  // s
        const bool jumped = std::abs(now - last) > longestStep;
        last = now;
        return jumped;
    }

private:
    f32 last = 0;
};

}  // namespace corvanta
