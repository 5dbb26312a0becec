#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <set>

#include "cameras/replay_director.h"
#include "cameras/television/file/track_camera_record.h"
#include "cars/car_model.h"
#include "core/memory/memory.h"
#include "tests/support/paths.h"
#include "tests/support/sample_game.h"
#include "ui/draw/font.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

using namespace sample_game;

const SceneView& firstView() { return SceneContext::current->GetView(0); }

bool isCameraSound() {
    const Camera& camera = firstView().camera;
    return std::abs(dot(camera.transform.r0, cross(camera.transform.r1, camera.transform.r2)) - 1) < 0.01f &&
           std::isfinite(length(camera.transform.r3)) && camera.fov > 0;
}

TEST(Television, ShowsSeveralCarsLargeAndInThePictureWithAllKindsOfCamera) {
    Start();
    ASSERT_EQ(Script("game.track(3) game.racedistance(game.difficulty(), 0.06)"), "");
    Create(GameKind::Spectator);
    Frames(10);
    std::ofstream log(resultPath("television.txt"));
    std::set<const CarModel*> cars;
    std::set<CameraMode> modes;
    int outside = 0, inPicture = 0, trackside = 0, large = 0, lastCut = -50;
    std::tuple<const CarModel*, CameraMode, int> lastShot;
    const u64 allocations = Memory::GetAllocationCount();
    for (int frame = 0; frame < 13500; frame++) {
        Frames(1);
        if (frame == 1000) {
            EXPECT_LE(Memory::GetAllocationCount() - allocations, cars.size() + modes.size() + 1)
                << "those of this test";
        }
        const SceneView& view = firstView();
        const CameraMode mode = view.director->GetModeId();
        ASSERT_TRUE(isCameraSound()) << frame;
        ASSERT_FALSE(view.hudVisible);
        if (const std::tuple shot{view.followedCar, mode, view.director->GetTarget()}; lastShot != shot) {
            log << view.time << ' ' << view.followedCar->name.text << ' ' << mode << ' ' << get<2>(shot)
                << '\n';
            EXPECT_GE(frame - lastCut, 25) << "the shot before " << view.time << " s flashes by";
            lastCut = frame;
            lastShot = shot;
        }
        cars.insert(view.followedCar);
        modes.insert(mode);
        if (mode != CM_Trackside && mode != CM_ReplayEditor)
            continue;

        constexpr f32 carLength = 4.5f;
        const v4f car = view.followedCar->bodyMatrix.r3, seen = view.viewport.ProjectToScreen(car);
        const f32 width =
            view.viewport.ProjectToScreen(car + view.camera.transform.r0 * carLength).x - seen.x;
        outside++;
        inPicture += std::abs(seen.x - 2048) < 256 && std::abs(seen.y - 2048) < 256 &&
                     view.viewport.GetViewDepth(car) > 0;
        trackside += mode == CM_Trackside;
        large += mode == CM_Trackside && width > 51.2f;
    }
    EXPECT_GE(cars.size(), 3u);
    EXPECT_TRUE(modes.contains(CM_Trackside) && modes.contains(CM_ReplayEditor) && modes.size() >= 3);
    EXPECT_GE(inPicture, outside * 98 / 100);
    EXPECT_GE(large, trackside * 90 / 100);
}

TEST(Television, BearsCarsThatStandAndLeapsOfTheClockAndLeavesNothingBehind) {
    Start();
    const size_t kept = FontCache::size() + ImageCache::size();
    for (const GameKind kind : {GameKind::Demonstration, GameKind::Custom1P, GameKind::Spectator}) {
        Server& mode = Create(kind);
        Frames(2);
        StateSequence& cameras = ReplayDirector::OfView(0)->TelevisionCameras();
        const auto tryAllCameras = [&] {
            for (int camera = 0; camera < 4; camera++) {
                cameras.Next();
                Frames(5);
                ASSERT_TRUE(isCameraSound()) << int(kind);
            }
        };
        tryAllCameras();
        Steps(1500);
        tryAllCameras();
        for (CarLogic* const car : mode.World().cars)
            car->ReturnToGarage();
        tryAllCameras();
        mode.Restart();
        tryAllCameras();
        EXPECT_TRUE(TrackCameras::AreLoaded());
        ASSERT_EQ(Script("j4exec.ShutDownGame()"), "");
        EXPECT_FALSE(TrackCameras::AreLoaded());
        EXPECT_EQ(FontCache::size() + ImageCache::size(), kept);
    }
}

TEST(Television, CutsToACrashAndToTheLeadersStopAtOnceButNotToATouch) {
    Start();
    const RaceWorld& world = Create(GameKind::Spectator).World();
    const auto loseSpeed = [&](f32 share) {
        CarLogic& car = world.CarAtPosition(12);
        car.dynamics.state.velocity *= 1 - share;
        return &car;
    };
    const auto comeIn = [&] {
        CarLogic& leader = world.CarAtPosition(0);
        leader.CallIntoPits(0);
        for (int frame = 0; frame < 5000 && !leader.IsInPitSequence(); frame++)
            Frames(1);
        return &leader;
    };
    const struct {
        const char* name;
        std::function<const CarLogic*()> happen;
        bool isNews;
    } cases[] = {{"a touch", [&] { return loseSpeed(0.05f); }, false},
                 {"a crash", [&] { return loseSpeed(0.8f); }, true},
                 {"a stop", comeIn, true}};
    Steps(2500);
    for (const auto& each : cases) {
        Frames(400);
        const CarLogic& car = *each.happen();
        Frames(90);
        EXPECT_EQ(firstView().followedCar == SceneContext::current->GetCar(car.state.carNumber), each.isNews)
            << each.name;
    }
}

TEST(Television, ShowsALeaderInHisBoxCloseUp) {
    Start();
    CarLogic& leader = Create(GameKind::Spectator).World().CarAtPosition(0);
    const CarModel& model = *SceneContext::current->GetCar(leader.state.carNumber);
    Steps(2500);
    leader.CallIntoPits(0);
    for (int frame = 0; frame < 10'000 && leader.state.raceState != RaceState::InBox; frame++)
        Frames(1);
    for (int second = 0; second < 2; second++) {
        const SceneView& view = firstView();
        EXPECT_EQ(view.followedCar, &model);
        const f32 distance = length(view.camera.transform.r3 - model.bodyMatrix.r3);
        EXPECT_TRUE(distance > 4 && distance < 12) << distance;
        EXPECT_GT(view.viewport.GetViewDepth(model.bodyMatrix.r3), 0);
        Frames(50);
    }
}

TEST(Television, LeavesAWreckSoonAfterItsCrash) {
    Start();
    const RaceWorld& world = Create(GameKind::Spectator).World();
    Steps(2500);
    Frames(400);
    CarLogic& car = world.CarAtPosition(19);
    car.dynamics.state.velocity = {};
    car.dynamics.Hold();
    int seen = 0;
    for (int frame = 0; frame < 1000; frame++) {
        Frames(1);
        seen += firstView().followedCar == SceneContext::current->GetCar(car.state.carNumber);
    }
    EXPECT_GT(seen, 75);
    EXPECT_LT(seen, 5 * 50);
}

TEST(Television, LeavesTheChoiceOfTheCarToAPlayerWhoHasMadeOne) {
    Start();
    Create(GameKind::Spectator);
    Steps(5000);  // the first lap is only seen from beside the track
    Frames(100);
    const CarModel* const directors = firstView().followedCar;
    Tap("right");
    const CarModel* const chosen = firstView().followedCar;
    EXPECT_NE(chosen, directors);
    std::set<CameraMode> modes;
    for (int second = 0; second < 60; second++) {
        Frames(50);
        ASSERT_EQ(firstView().followedCar, chosen);
        modes.insert(firstView().director->GetModeId());
    }
    EXPECT_GE(modes.size(), 2u);
}

}  // namespace
}  // namespace corvanta
