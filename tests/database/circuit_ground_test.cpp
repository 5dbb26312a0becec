#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "core/memory/memory.h"
#include "database/geometry/sod_mesh.h"
#include "sample/gen/circuit/circuit.h"
#include "tests/support/console.h"
#include "tests/support/ground_picture.h"
#include "tests/support/paths.h"
#include "tests/support/sample_disc.h"
#include "tests/support/traffic.h"

// The ground of the sample disc's circuit, as cars meet it.
namespace corvanta {
namespace {

using samplegen::Circuit;
using samplegen::Place;

class CircuitGround : public ::testing::Test {
protected:
    CircuitGround() {
        mountSampleDisc();
        mesh.Load("tracks/ashdene/ash");
    }

    const Circuit circuit{sourcePath("sample/circuits/ashdene")};
    SodMesh mesh;
};

TEST_F(CircuitGround, CarriesAPointOnceRoundTheCentreLine) {
    int hint = -1;
    f32 height = 0;
    SodEdgeContact contact;
    for (f64 station = 0; station < circuit.line().length() + 10; station += Traffic::step) {
        const Place place = circuit.line().at(station);
        ASSERT_FALSE(mesh.FindGround({f32(place.x), 0, f32(place.z), 0}, height, hint, contact)) << station;
        ASSERT_GE(hint, 0) << station;
        ASSERT_EQ(mesh.Surface(hint), samplegen::Tarmac) << station;
        ASSERT_NEAR(height, circuit.height(station), 0.005) << station;
    }
}

// Both sides of a car, from the road after bend 12 to the one before bend 1.
TEST_F(CircuitGround, CarriesACarThroughThePitLane) {
    constexpr f64 from = 4300, to = 660;
    for (const f64 side : {-1.0, 0.0, 1.0}) {
        int hint = -1;
        f32 height = 0;
        SodEdgeContact contact;
        for (f64 station = from; station < to + circuit.line().length(); station += Traffic::step) {
            const Place place = circuit.line().at(station).beside(circuit.pitLane(station) + side);
            ASSERT_FALSE(mesh.FindGround({f32(place.x), 0, f32(place.z), 0}, height, hint, contact))
                << station << ' ' << side;
            ASSERT_GE(hint, 0) << station;
            ASSERT_EQ(mesh.Surface(hint), samplegen::Tarmac) << station;
        }
    }
}

TEST_F(CircuitGround, HasAWallBetweenRoadAndPitLane) {
    for (f64 station = 4650; station < 470 + circuit.line().length(); station += 10) {
        const Place place = circuit.line().at(station).beside(9.75);
        EXPECT_EQ(mesh.FindTriangleContaining({f32(place.x), 0, f32(place.z), 0}), -1) << station;
    }
}

TEST_F(CircuitGround, IsFoundFromAnywhere) {
    std::mt19937 random(1);
    const auto draw = [&random](f64 from, f64 to) {
        return from + (to - from) * f64(random()) / 4294967296.0;
    };
    int found = 0;
    const Console quiet;  // long walks say that they give up
    for (int i = 0; i < 10000; i++) {
        const Place place = circuit.line().at(draw(0, circuit.line().length())).beside(draw(-30, 30));
        const v4f p{f32(place.x), 0, f32(place.z), 0};
        const int triangle = mesh.FindTriangleContaining(p);
        found += triangle >= 0;
        EXPECT_EQ(mesh.LocateTriangle(p, int(random() % mesh.Triangles().size())), triangle);
    }
    EXPECT_GT(found, 5000);
}

TEST_F(CircuitGround, NeverLiesOverItself) {
    const std::span<const v4f> vertices = mesh.Vertices();
    for (int i = 0; i < std::ssize(mesh.Triangles()); i++) {
        const u16(&corner)[3] = mesh.Triangles()[i].vertex;
        const v4f centroid = (vertices[corner[0]] + vertices[corner[1]] + vertices[corner[2]]) * (1 / 3.0f);
        ASSERT_EQ(mesh.FindTriangleContaining(centroid), i);
        ASSERT_GT(mesh.Plane(i).y, 0.9f) << i;
    }
}

TEST_F(CircuitGround, IsKeptTrackOfAtTheCostOfLittleMoreThanOneTriangle) {
    Traffic traffic(circuit);
    v4f points[Traffic::pointCount];
    int hints[Traffic::pointCount];
    traffic.next(points);
    for (int i = 0; i < Traffic::pointCount; i++)
        hints[i] = mesh.FindTriangleContaining(points[i]);

    const u64 allocations = Memory::GetAllocationCount();
    constexpr int steps = 5000;
    i64 looked = 0;
    f32 height = 0;
    SodEdgeContact contact;
    for (int step = 0; step < steps; step++) {
        traffic.next(points);
        for (int i = 0; i < Traffic::pointCount; i++) {
            looked += mesh.WalkTo(points[i], hints[i]).looked;
            ASSERT_FALSE(mesh.FindGround(points[i], height, hints[i], contact));
            ASSERT_GE(hints[i], 0);
        }
    }
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
    EXPECT_LE(f64(looked) / steps / Traffic::pointCount, 1.3);
}

// Left among the results, to be looked at.
TEST_F(CircuitGround, IsDrawnFromAbove) {
    EXPECT_TRUE(GroundPicture(mesh, 1.25f).Write(resultPath("circuit_ground.png")));
}

}  // namespace
}  // namespace corvanta
