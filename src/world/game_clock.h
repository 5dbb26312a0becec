#pragma once

#include "platform/types.h"

namespace corvanta {

// The time of the game in seconds. It starts at 0 with the program, not with a race, and moves only by the
// steps of the game. It adds up in double precision; in single precision it would soon be wrong.
class GameClock {
public:
    static f32 Time() { return f32(time); }  // as it is compared, published and saved
    static f32 Step() { return f32(step); }

    static void SetRate(i32 hz);  // 50 or 60 steps a second; other rates change nothing
    static void Advance() { time += step; }

    // For captured states, and for leaps: the observer hears of each SetTime, but not of the steps.
    static f64 ExactTime() { return time; }
    static void SetTime(f64 seconds);
    static void SetObserver(void (*newObserver)(f32 time)) { observer = newObserver; }  // null: nobody

private:
    static inline f64 time = 0;
    static inline f64 step = 1.0 / 60;
    static inline void (*observer)(f32 time) = nullptr;
};

}  // namespace corvanta
