#include <gtest/gtest.h>

#include "tests/physics/testdrive_roadside.h"
#include "tests/physics/testdrive_scenes.h"

namespace corvanta {
namespace {

class TestDrive : public ::testing::Test {
protected:
    TestDrive() {
        CarScene::StartEngine();
        circuit = std::make_unique<SampleCircuit>();
        scene = std::make_unique<RoadsideScene>();
    }

    // The wheels are drawn as they stand on the road, where a loaded tyre gives by up to 2.5 cm.
    void LookAtWheels() {
        constexpr int firstWheel = 4;
        scene->Pose();
        for (int i = firstWheel; i < firstWheel + 4; ++i) {
            const CarScene::Piece& wheel = scene->Car()[i];
            const f32 radius = wheel.model.boundsHalfExtent.y;
            v4f below = wheel.place.r3;
            i32 triangle = -1;
            if (!g_SodMesh->SnapToGround(below, triangle) || g_SodMesh->Surface(triangle) != 1)
                continue;
            ++wheelsSeen;
            const f32 lowest = wheel.place.r3.y - radius * std::hypot(wheel.place.r1.y, wheel.place.r2.y);
            ASSERT_NEAR(lowest, below.y, 0.03f) << "wheel " << i - firstWheel;
        }
    }

    std::unique_ptr<SampleCircuit> circuit;
    std::unique_ptr<RoadsideScene> scene;
    const Onlooker look = [this] { LookAtWheels(); };
    int wheelsSeen = 0;
};

TEST_F(TestDrive, DownTheStraight) {
    const StraightDrive drive(*circuit, look);
    EXPECT_NEAR(drive.to100, 2.5f, 0.1f);
    EXPECT_NEAR(drive.to200, 4.9f, 0.2f);
    EXPECT_NEAR(drive.to300, 9.9f, 0.3f);
    EXPECT_NEAR(drive.end, 974, 5);
    EXPECT_TRUE(drive.isOnRoad);
    EXPECT_GT(wheelsSeen, 4 * 700);
}

TEST_F(TestDrive, OntoTheGrass) {
    const VergeDrive drive(*circuit, look);
    for (const int left : {0, 3})
        for (const int right : {1, 2})
            EXPECT_LT(drive.onGrass[left], drive.onGrass[right] - 1);
    EXPECT_TRUE(drive.isOnlyGrass);
    for (const f32 grass : drive.grass)
        EXPECT_GT(grass, 0.5f);
    EXPECT_GT(wheelsSeen, 200);
}

TEST_F(TestDrive, AlongThePitWall) {
    for (const i32 hz : {50, 60}) {
        SCOPED_TRACE(hz);
        circuit->world.SetRate(hz);
        const PitWallDrive drive(*circuit, look);
        EXPECT_GT(drive.contact, 1);
        EXPECT_LT(drive.overlap, 0.2f);
        EXPECT_GT(drive.upright, 0.99f);
        EXPECT_GT(drive.slowest, 30);
    }
}

TEST_F(TestDrive, BackwardsAndForwards) {
    const TurnBackDrive drive(*circuit, look);
    EXPECT_NEAR(drive.braked.speed, 0, 0.1f);
    EXPECT_EQ(drive.backwards.gear, -1);
    EXPECT_LT(drive.backwards.speed, -5);
    EXPECT_EQ(drive.forwards.gear, 1);
    EXPECT_GT(drive.forwards.speed, 5);
}

TEST_F(TestDrive, WithTheWholeField) {
    const FieldDrive drive(*circuit);
    EXPECT_LT(drive.rolled, 0.002f);
    EXPECT_GT(drive.contacts, 0);
    EXPECT_TRUE(drive.isRepeated);
}

}  // namespace
}  // namespace corvanta
