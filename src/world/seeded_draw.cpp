#include "world/seeded_draw.h"

#include <algorithm>

#include "core/time.h"
#include "platform/numbers.h"

namespace corvanta {

u32* g_currentSeed;

f32 SeededDraw() {
    i32 value;
    if (g_currentSeed) {
        platform::seedRandom(*g_currentSeed);
        value = platform::nextRandom();
        *g_currentSeed = u32(value);
        platform::seedRandom(Now());  // what others draw must not follow from the race's seed
    } else {
        value = platform::nextRandom();
    }
    constexpr f32 belowOne = 0x1.fffffep-1f;  // the largest values would be rounded up to 1
    return std::min(f32(value) * 0x1p-31f, belowOne);
}

}  // namespace corvanta
