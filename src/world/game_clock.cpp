#include "world/game_clock.h"

namespace corvanta {

void GameClock::SetRate(i32 hz) {
    if (hz == 50 || hz == 60)
        step = 1.0 / hz;
}

void GameClock::SetTime(f64 seconds) {
    time = seconds;
    if (observer)
        observer(Time());
}

}  // namespace corvanta
