#pragma once

#include <iterator>
#include <random>

#include "platform/types.h"

namespace corvanta::samplegen {

// Random choices that come out the same with every library, and whatever other threads draw.
class Dice {
public:
    explicit Dice(u32 seed) : engine(seed) {}

    f32 between(f32 least, f32 most) { return least + (most - least) * f32(engine() >> 8) / (1 << 24); }
    f32 around(f32 reach) { return between(-reach, reach); }
    int below(int count) { return int(engine() % u32(count)); }
    bool chance(f32 share) { return between(0, 1) < share; }
    template <class Things>
    const auto& oneOf(const Things& things) {
        return things[size_t(below(int(std::size(things))))];
    }

private:
    std::mt19937 engine;
};

}  // namespace corvanta::samplegen
