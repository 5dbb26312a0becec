#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "sample/gen/car/atlas.h"
#include "sample/gen/car/shapes.h"
#include "tests/support/paths.h"

namespace corvanta::samplegen {
namespace {

TEST(SampleCar, DistantShapesFillTheSameSpaceAsNearOnes) {
    std::filesystem::current_path(sourcePath("sample"));
    std::vector<Mesh> near = makeCar(true), far = makeCar(false);
    for (int i = 0; i < 4; i++) {
        near.push_back(makeWheel(Wheel(i), true));
        far.push_back(makeWheel(Wheel(i), false));
    }
    for (size_t i = 0; i < near.size(); i++) {
        const Box a(near[i]), b(far[i]);
        EXPECT_LT(length(a.low - b.low), 0.1f) << "part " << i;
        EXPECT_LT(length(a.high - b.high), 0.1f) << "part " << i;
    }
}

TEST(SampleCar, PaintedSurfacesShareNoTexels) {
    const auto top = [](const Chart& chart) { return std::min(chart.y, chart.y + chart.height); };
    for (const auto& [name, a] : atlas::areas) {
        EXPECT_TRUE(a.x >= 0 && a.x + a.width <= textureSide && top(a) >= 0 &&
                    top(a) + std::abs(a.height) <= textureSide)
            << name;
        for (const auto& [other, b] : atlas::areas)
            EXPECT_TRUE(&a == &b || a.x + a.width <= b.x || b.x + b.width <= a.x ||
                        top(a) + std::abs(a.height) <= top(b) || top(b) + std::abs(b.height) <= top(a))
                << name << " and " << other;
    }
}

}  // namespace
}  // namespace corvanta::samplegen
