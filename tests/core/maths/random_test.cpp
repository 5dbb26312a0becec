#include "core/maths/random.h"

#include <gtest/gtest.h>

namespace corvanta {

// Taken from another implementation of the generator, given the same seeds.
TEST(Random, DrawsTheSameSequenceInEveryRun) {
    int drawn = 0;
    const auto draw = [&drawn](int index) {
        for (; drawn < index; ++drawn)
            RandomU32();
        ++drawn;
        return RandomU32();
    };
    const struct {
        int index;
        u32 value;
    } cases[] = {{0, 0xD13C8AF5},   {1, 0xFFC27482},    {623, 0x2B9061BD},
                 {624, 0x8472D5CF}, {1247, 0xDCDF92BB}, {1248, 0x4A2793AC}};
    for (const auto& [index, value] : cases)
        EXPECT_EQ(draw(index), value) << index;

    // Cut, not rounded, to a float's 24 bits.
    EXPECT_EQ(RandomFloat(), 0x99933F00p-32f);
    EXPECT_EQ(RandomFloat(), 0x6B348E80p-32f);
    EXPECT_EQ(RandomFloat(), 0x5BB83280p-32f);
}

}  // namespace corvanta
