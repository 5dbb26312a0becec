#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "car/atlas.h"
#include "car/shapes.h"

namespace corvanta::samplegen {
namespace {

struct Box {
    explicit Box(const Mesh& mesh) {
        low = high = mesh.pieces[0].triangles[0][0].position;
        for (const Piece& piece : mesh.pieces)
            for (const Triangle& triangle : piece.triangles)
                for (const Vertex& vertex : triangle) {
                    const v4f& p = vertex.position;
                    low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z), 1};
                    high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z), 1};
                }
    }

    v4f low, high;
};

TEST(SampleCar, DistantShapesFillTheSameSpaceAsNearOnes) {
    std::filesystem::current_path(std::filesystem::path(SAMPLE_TABLES).parent_path());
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
