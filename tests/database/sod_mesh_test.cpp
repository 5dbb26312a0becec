#include "database/geometry/sod_mesh.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

#include "core/streams/memory_streams.h"
#include "sample/gen/circuit/ground_mesh.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

using samplegen::GroundMesh;

// Squares of 2 x 2 m along x, starting at 0, 0, on the plane y = 10 + x / 2 + z / 4.
constexpr f32 width = 2;

f32 planeHeight(f32 x, f32 z) { return 10 + x / 2 + z / 4; }

GroundMesh strip(int squares, int missing = -1) {
    GroundMesh mesh;
    for (int i = 0; i <= squares; i++)
        for (const f32 z : {0.0f, width})
            mesh.vertices.push_back({f32(i) * width, planeHeight(f32(i) * width, z), z, f32(i)});
    for (int i = 0; i < squares; i++) {
        if (i == missing)
            continue;
        const int near = 2 * i, far = near + 2;
        mesh.add(near, far, near + 1, 1, 255);
        mesh.add(far, far + 1, near + 1, 17, 90);
    }
    mesh.linkNeighbours();
    return mesh;
}

class SodMeshTest : public ::testing::Test {
protected:
    // Returns what is printed.
    std::string load(const std::string& file) {
        const InputMemSource source("ground.sod", file.data(), int(file.size()), "ground");
        return printed([&] { mesh.Load("ground"); });
    }
    void load(const GroundMesh& ground) { load(ground.file()); }

    SodMesh mesh;
    SodEdgeContact contact;
};

TEST_F(SodMeshTest, AllQueriesAgreeOnTheGroundUnderAPoint) {
    load(strip(20));
    const struct {
        const char* name;
        f32 x, z;
        int triangle;
    } cases[] = {
        {"inside", 20.5f, 0.5f, 20},       {"on the edge of two triangles", 21, 1, 20},
        {"on a vertex of six", 20, 2, 19}, {"on the border", 7, 0, 6},
        {"in the last corner", 40, 2, 39},
    };
    for (const auto& [name, x, z, triangle] : cases) {
        SCOPED_TRACE(name);
        const f32 height = planeHeight(x, z);
        for (const int hint : {-1, triangle, 0, 39, 40, 100000}) {
            SCOPED_TRACE(hint);
            const v4f p{x, 3, z, 7};
            v4f onPlane = p, onVertices = p;
            int planeHint = hint, groundHint = hint;
            f32 found = 0;
            EXPECT_TRUE(mesh.SnapToGround(onPlane, planeHint));
            EXPECT_FLOAT_EQ(onPlane.y, height);
            EXPECT_EQ(onPlane, (v4f{x, onPlane.y, z, 7}));
            EXPECT_TRUE(mesh.SnapToGroundFrom(onVertices, hint));
            EXPECT_EQ(onVertices, (v4f{x, height, z, 0}));
            EXPECT_FLOAT_EQ(mesh.GroundHeight(p, hint), height);
            EXPECT_FALSE(mesh.FindGround(p, found, groundHint, contact));
            EXPECT_EQ(found, height);
            EXPECT_EQ(groundHint, planeHint);
            EXPECT_EQ(mesh.LocateTriangle(p, hint), planeHint);
        }
        EXPECT_EQ(mesh.FindTriangleContaining({x, 0, z, 0}), triangle);
    }
}

TEST_F(SodMeshTest, APointOffTheMeshIsToldTheWayBack) {
    load(strip(5));
    const struct {
        const char* side;
        f32 x, z;
        v4f normal;
        f32 distance, borderHeight;
    } cases[] = {
        {"right", 5, -2, {0, 0, 1, 0.5f}, 2, planeHeight(5, 0)},
        {"left", 5, 5, {0, 0, -1, -0.5f}, 3, planeHeight(5, 2)},
        {"front", 10.5f, 1, {-1, 0, 0, 0}, 0.5f, planeHeight(10, 1)},
        {"back", -4, 1, {1, 0, 0, 0}, 4, planeHeight(0, 1)},
    };
    for (const auto& [side, x, z, normal, distance, borderHeight] : cases) {
        SCOPED_TRACE(side);
        const v4f p{x, 3, z, 7};
        f32 height = 100;
        int hint = 4;
        EXPECT_TRUE(mesh.FindGround(p, height, hint, contact));
        EXPECT_EQ(contact.normal, normal);
        EXPECT_EQ(contact.distance, distance);
        EXPECT_EQ(height, 100);
        EXPECT_GE(hint, 0);
        EXPECT_EQ(mesh.GroundHeight(p, 4), borderHeight);

        v4f snapped = p;
        int kept = 4;
        EXPECT_FALSE(mesh.SnapToGround(snapped, kept));
        EXPECT_FALSE(mesh.SnapToGroundFrom(snapped, 4));
        EXPECT_EQ(snapped, p);
        EXPECT_EQ(kept, 4);

        hint = -1;
        EXPECT_FALSE(mesh.FindGround(p, height, hint, contact));
        EXPECT_EQ(hint, -1);
        EXPECT_EQ(mesh.LocateTriangle(p, 4), -1);
        EXPECT_EQ(mesh.GroundHeight(p, -1), p.y);
    }
}

TEST_F(SodMeshTest, AWalkGivesUpAfterAHundredTriangles) {
    load(strip(100));
    const v4f near{49, 0, 1.5f, 0}, far{199, 0, 0.5f, 0};
    EXPECT_EQ(mesh.WalkTo({99.5f, 0, 1.5f, 0}, 0).looked, 100);

    Console console;
    v4f p = far;
    int hint = 0;
    f32 height;
    EXPECT_EQ(mesh.LocateTriangle(far, 0), 198);
    EXPECT_FALSE(mesh.SnapToGround(p, hint));
    EXPECT_EQ(hint, 0);
    EXPECT_FALSE(mesh.SnapToGroundFrom(p, 0));
    EXPECT_FLOAT_EQ(mesh.GroundHeight(far, 0), planeHeight(far.x, far.z));
    EXPECT_FALSE(mesh.FindGround(far, height, hint, contact));
    EXPECT_EQ(hint, -1);
    EXPECT_TRUE(mesh.SnapToGroundFrom(p = near, 0));
    EXPECT_EQ(console.text(), "MAXSTEP EXCEEDED!!!\nMAXSTEP EXCEEDED!!!\nMAXSTEP EXCEEDED 2!!!\n");
}

TEST_F(SodMeshTest, GroundBeyondAGapIsFoundBySearchOnly) {
    load(strip(5, 2));
    const v4f p{7, 0, 0.5f, 0};
    int hint = 0;
    f32 height;
    EXPECT_EQ(mesh.LocateTriangle(p, 0), 4);
    EXPECT_TRUE(mesh.FindGround(p, height, hint, contact));
    EXPECT_EQ(contact.distance, 3);
}

TEST_F(SodMeshTest, LinksThatLeadBackEndTheWalk) {
    GroundMesh twins = strip(1);
    twins.triangles[1] = twins.triangles[0];
    std::ranges::fill(twins.triangles[0].neighbour, 1);
    std::ranges::fill(twins.triangles[1].neighbour, 0);
    load(twins);
    v4f p{1.5f, 0, 1.5f, 0};
    EXPECT_EQ(printed([&] { EXPECT_FALSE(mesh.SnapToGroundFrom(p, 0)); }), "LOOPING!!!\n");
}

TEST_F(SodMeshTest, AnUprightTriangleHasNoHeight) {
    GroundMesh wall;
    wall.vertices = {{0, 0, 0, 0}, {4, 0, 0, 0}, {2, 5, 0, 0}};
    wall.add(0, 1, 2, 1, 255);
    wall.linkNeighbours();
    load(wall);
    v4f p{1, 3, 0, 0};
    f32 height = 100;
    int hint = 0;
    EXPECT_FALSE(mesh.SnapToGroundFrom(p, 0));
    EXPECT_EQ(p.y, 3);
    EXPECT_FALSE(mesh.FindGround(p, height, hint, contact));
    EXPECT_EQ(hint, -1);
    EXPECT_EQ(height, 100);
}

TEST_F(SodMeshTest, AWallWithoutThicknessHasOneEnd) {
    GroundMesh ground;
    for (const f32 z : {0.0f, 10.0f, 20.0f, 30.0f})
        for (const f32 x : {-10.0f, 0.0f, 10.0f})
            ground.vertices.push_back({x, 0, z, 0});
    for (const int corner : {0, 1, 3, 4, 6, 7}) {
        ground.add(corner, corner + 1, corner + 3, 1, 255);
        ground.add(corner + 1, corner + 4, corner + 3, 1, 255);
    }
    ground.linkNeighbours();
    for (SodTriangle& triangle : ground.triangles)
        for (int i = 0; i < 3; i++) {
            const v4f from = ground.vertices[triangle.vertex[i]],
                      to = ground.vertices[triangle.vertex[(i + 1) % 3]];
            if (from.x == 0 && to.x == 0 && from.z + to.z > 10)
                triangle.neighbour[i] = SodTriangle::border;
        }
    load(ground);
    ASSERT_EQ(mesh.WallEnds().size(), 1);
    EXPECT_EQ(mesh.WallEnds()[0].place.z, 10);
    EXPECT_GT(mesh.WallEnds()[0].wall.z, 0);
}

TEST_F(SodMeshTest, FindsTheNearestTriangleByItsCentroid) {
    EXPECT_EQ(mesh.FindNearestTriangle({}), -1);
    load(strip(3));
    EXPECT_EQ(mesh.FindNearestTriangle({100, 0, 50, 0}), 5);
    EXPECT_EQ(mesh.FindNearestTriangle({1, 0, 1, 0}), 0);  // as far from 1: the earlier one
}

TEST_F(SodMeshTest, DamagedFilesLeaveNoGround) {
    GroundMesh ground = strip(3);
    ground.triangles[0].neighbour[0] = 6;  // outside: a border
    const std::string sound = ground.file();
    EXPECT_EQ(load(sound), "");
    EXPECT_EQ(mesh.Triangles()[0].neighbour[0], SodTriangle::border);

    const size_t triangleBytes = ground.triangles.size() * sizeof(SodTriangle);
    const auto with = [&](size_t offset, u32 value, size_t size) {
        std::string file = sound;
        std::memcpy(file.data() + offset, &value, size);
        return file;
    };
    const struct {
        const char* name;
        std::string file;
    } cases[] = {
        {"empty", ""},
        {"cut short", sound.substr(0, sound.size() - 1)},
        {"more triangles than bytes", with(4, 0x10000001, 4)},
        {"more vertices than bytes", with(8 + triangleBytes, 0xFFFFFFFF, 4)},
        {"a vertex that isn't there", with(8, u32(ground.vertices.size()), 2)},
        {"a vertex that is no number", with(12 + triangleBytes + 2, 0xFFFF, 2)},
        {"a vertex 131 km out", with(12 + triangleBytes + 8, 0x48000000, 4)},
        {"a plane that isn't there", with(14, u32(ground.planes.size()), 2)},
    };
    for (const auto& [name, file] : cases) {
        SCOPED_TRACE(name);
        load(sound);
        EXPECT_TRUE(mesh.IsLoaded());
        EXPECT_EQ(load(file), "ground.sod is damaged: there is no ground\n");
        EXPECT_FALSE(mesh.IsLoaded());
        EXPECT_EQ(mesh.LocateTriangle({1, 0, 1, 0}, 0), -1);
    }

    load(sound);
    EXPECT_EQ(printed([&] { mesh.Load("absent"); }), "");
    EXPECT_FALSE(mesh.IsLoaded());
}

}  // namespace
}  // namespace corvanta
