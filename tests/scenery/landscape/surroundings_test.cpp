#include <gtest/gtest.h>

#include "sample/gen/scenery/paint/panorama.h"
#include "sample/gen/scenery/water.h"
#include "tests/support/paths.h"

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

// Ashdene's road climbs by 15 m beside this one.
TEST(Water, LiesBelowAllOfTheRoadBesideALake) {
    const Circuit circuit(sourcePath("sample/circuits/ashdene"));
    const Row row("lakes", {{"station", "1500"}, {"offset", "-150"}, {"length", "600"}, {"width", "160"}});
    const Water water(circuit, {}, {row});
    const Spot middle{1500, -150};
    const Water::Shore shore = water.at(middle.on(circuit), middle);
    ASSERT_GT(shore.out, 0);
    for (f64 station = 1250; station < 1750; station += 10)
        EXPECT_LT(shore.level, circuit.height(station)) << station;
}

}  // namespace
}  // namespace corvanta::samplegen::park
