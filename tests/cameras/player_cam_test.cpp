#include "cameras/player_cam.h"

#include <gtest/gtest.h>

#include "cameras/replay_director.h"
#include "database/geometry/sod_mesh.h"
#include "game/current_game.h"
#include "render/renderer.h"
#include "session/race_session.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

class PlayerCamTest : public ::testing::Test {
protected:
    void SetUp() override {
        Start();
        Script("game.entrantcount(1)");
        mode = &Create(GameKind::Custom1P);
        Frames(3);
    }
    void TearDown() override { DestroyCurrentGame(); }

    static SceneView& view() { return RaceSession::current->GetView(0); }
    RigidBodyState& body() const { return mode->World().cars[0]->dynamics.state; }
    v4f eye() const { return body().ToBody(view().camera.transform.r3 - body().position); }
    f32 looksAhead() const { return dot(view().camera.transform.r2, body().Forward()); }

    // Frames in which the car stays as it is put.
    void show(int frames) const {
        for (int i = 0; i < frames; i++) {
            RaceSession::current->Update();
            Renderer::Flush();
        }
    }

    Server* mode = nullptr;
};

TEST_F(PlayerCamTest, EachPressOfTheButtonBringsTheNextOfFiveCameras) {
    const struct {
        CameraMode mode;
        bool behind, outsideHelmet;
    } cameras[] = {{CM_TVPod, false, true}, {CM_Driver, false, false},  {CM_FullScreen, false, true},
                   {CM_Chase, true, true},  {CM_ExteriorA, true, true}, {CM_TVPod, false, true}};
    for (const auto& camera : cameras) {
        SCOPED_TRACE(CameraModeNames[camera.mode]);
        EXPECT_EQ(view().director->GetModeId(), camera.mode);
        EXPECT_EQ(eye().z < -3, camera.behind);
        EXPECT_LT(eye().y, 2.1f);
        EXPECT_GT(looksAhead(), 0.9f);
        EXPECT_EQ(bool(view().outsideHelmet), camera.outsideHelmet);
        Tap("triangle");
    }
}

TEST_F(PlayerCamTest, EveryModeFilmsFromNearTheCar) {
    PlayerCam camera(PlayerCam::Kind::EveryMode);
    int modes = 0;
    do {
        EXPECT_EQ(camera.GetModeId(), modes++);
        camera.Update(view());
        EXPECT_LT(length(eye()), 100) << camera.GetModeId();
    } while (camera.NextMode());
    EXPECT_EQ(modes, cameraModes);
}

TEST_F(PlayerCamTest, LooksBackWhileTheButtonIsHeld) {
    Act("pad0 press r2");
    Frames(4);
    EXPECT_LT(looksAhead(), -0.9f);
    Act("pad0 release r2");
    Frames(4);
    EXPECT_GT(looksAhead(), 0.9f);
}

TEST_F(PlayerCamTest, ATippedCarIsSeenFromBehindUntilASecondLater) {
    const Matrix upright = body().rows;
    const auto tipForAFrame = [&] {
        body().rows = Matrix::RotationZ(1) * upright;
        show(1);
        body().rows = upright;
    };
    tipForAFrame();
    Frames(45);
    EXPECT_TRUE(RaceSession::current->crashView);
    EXPECT_LT(eye().z, -3);
    EXPECT_EQ(view().director->GetModeId(), CM_TVPod);
    Frames(10);
    EXPECT_FALSE(RaceSession::current->crashView);
    EXPECT_GT(eye().z, -3);

    // A clock that goes back ends the crash view at once.
    Frames(50);
    tipForAFrame();
    mode->HandleEvent(ModeEvent::Restart);
    Frames(3);
    EXPECT_FALSE(RaceSession::current->crashView);
}

TEST_F(PlayerCamTest, AChaseCameraStaysOnThisSideOfTheBarrier) {
    view().director->SelectState(PlayerCam::typeName.hash(), 3);
    body().rows = Matrix::RotationY(-1.57f) * body().rows;  // its back to the pit wall
    while (g_SodMesh->FindTriangleContaining(body().position - body().Forward() * 3) >= 0)
        body().position -= body().Forward() * 0.25f;
    mode->World().cars[0]->dynamics.telemetry.groundTriangle =
        g_SodMesh->FindTriangleContaining(body().position);
    show(30);
    EXPECT_GE(g_SodMesh->FindTriangleContaining(view().camera.transform.r3), 0);
    EXPECT_LT(eye().z, -2);
    EXPECT_NEAR(eye().y, 2, 0.1f);
}

TEST_F(PlayerCamTest, TheDirectorFollowsTheViewedCarAndTheControlMode) {
    Script("game.entrantcount(4)");
    PlayerRecord& player = Create(GameKind::Custom1P).DriverAt(0)->record;
    ReplayDirector& director = *ReplayDirector::OfView(0);
    player.viewedCar = 3;
    player.controlMode = ControlMode::Watching;
    show(2);
    EXPECT_EQ(view().followedCar, RaceSession::current->cars[2]);
    EXPECT_EQ(view().director, &director.TelevisionCameras());

    player.viewedCar = 21;
    player.controlMode = ControlMode(9);
    show(2);
    EXPECT_EQ(director.ViewedCar(), nullptr);
    EXPECT_EQ(view().followedCar, RaceSession::current->cars[2]);
    EXPECT_EQ(view().director, &director.TelevisionCameras());
}

}  // namespace
}  // namespace corvanta
