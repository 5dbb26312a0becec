#pragma once

#include <cmath>

#include "race/lap_times.h"
#include "world/replace_outside.h"

namespace corvanta {

// For values from a saved race: one that makes no sense is replaced by a sound one.

inline void replaceNonFinite(f32& value, f32 sound = 0) {
    if (!std::isfinite(value))
        value = sound;
}

inline void replaceNonFinite(LapTimes& times) {
    for (f32* time : {&times.sectors[0], &times.sectors[1], &times.sectors[2], &times.lap, &times.start})
        replaceNonFinite(*time, LapTimes::none);
}

constexpr i32 mostLaps = 1 << 20;  // more than any race has, and far from an overflow

}  // namespace corvanta
