#include "core/maths/random.h"

#include <algorithm>
#include <bit>
#include <random>

namespace corvanta {

namespace {

// Fills the generator's state with a linear congruential sequence, as the generator's first publication did.
struct CongruentialSeeds {
    using result_type = u32;

    void generate(u32* begin, u32* end) const {
        for (u32 word = 4357; begin != end; word *= 69069)
            *begin++ = word;
    }
};

std::mt19937 seededGenerator() {
    CongruentialSeeds seeds;
    return std::mt19937(seeds);
}

}  // namespace

u32 RandomU32() {
    static std::mt19937 generator = seededGenerator();
    return u32(generator());
}

f32 RandomFloat() {
    // Cut to the 24 bits that a float holds: rounding up could reach 1.
    const u32 value = RandomU32();
    const int excess = std::max(0, 8 - std::countl_zero(value));
    return f32(value >> excess << excess) * 0x1p-32f;
}

}  // namespace corvanta
