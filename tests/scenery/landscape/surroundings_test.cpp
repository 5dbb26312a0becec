#include <gtest/gtest.h>

#include "sample/gen/scenery/paint/panorama.h"

// What the generators build round a circuit.
namespace corvanta::samplegen::park {
namespace {

// Its two halves lie one above the other, and each shows a column of the other at either end.
TEST(Panorama, ClosesWithoutASeam) {
    const Row peaks("horizon",
                    {{"range", "peaks"}, {"low", "5"}, {"high", "25"}, {"colours", "304050 8090A0 F0F0F0"}});
    const Picture picture = Panorama({peaks}).Paint();
    const int half = picture.height / 2, last = picture.width - 2;
    for (int y = 0; y < half; y++)
        for (int x = 0; x < 2; x++) {
            EXPECT_EQ(picture.at(last + x, y), picture.at(x, half + y)) << "in the middle, row " << y;
            EXPECT_EQ(picture.at(last + x, half + y), picture.at(x, y)) << "at the end, row " << y;
        }
}

}  // namespace
}  // namespace corvanta::samplegen::park
