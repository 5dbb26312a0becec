#include "world/seeded_draw.h"

#include <algorithm>

#include "core/time.h"
#include "platform/numbers.h"
#include "world/component_registry.h"

namespace corvanta {

f32 SeededDraw() {
    i32 value;
    if (u32* const seed = ComponentRegistry::instance().currentSeed) {
        platform::seedRandom(*seed);
        value = platform::nextRandom();
        *seed = u32(value);
        platform::seedRandom(Now());  // other draws must not follow from the race's seed
    } else {
        value = platform::nextRandom();
    }
    constexpr f32 belowOne = 0x1.fffffep-1f;  // the largest values would be rounded up to 1
    return std::min(f32(value) * 0x1p-31f, belowOne);
}

}  // namespace corvanta
