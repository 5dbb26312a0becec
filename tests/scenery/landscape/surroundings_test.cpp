#include <gtest/gtest.h>

#include "sample/gen/scenery/paint/panorama.h"
#include "sample/gen/scenery/water.h"
#include "tests/support/paths.h"

// What the generators build round a circuit.
namespace corvanta::samplegen::park {
namespace {

// Each of its pictures shows a column of its neighbours at either end.
TEST(Panorama, ClosesWithoutASeam) {
    const Row peaks("horizon",
                    {{"range", "peaks"}, {"low", "5"}, {"high", "25"}, {"colours", "304050 8090A0 F0F0F0"}});
    const std::vector<Picture> pictures = Panorama({peaks}, grey(0.8f)).Paint();
    for (size_t part = 0; part < pictures.size(); part++) {
        const Picture &here = pictures[part], &next = pictures[(part + 1) % pictures.size()];
        for (int y = 0; y < here.height; y++)
            for (int x = 0; x < 2; x++)
                EXPECT_EQ(here.at(here.width - 2 + x, y), next.at(x, y))
                    << "behind part " << part << ", row " << y;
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
