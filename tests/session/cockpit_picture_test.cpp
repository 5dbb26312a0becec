// The start and the cockpit, as the player sees them.

#include <gtest/gtest.h>

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "cars/cockpit/cockpit_driver.h"
#include "cars/cockpit/in_car_driver.h"
#include "core/memory/memory.h"
#include "effects/screen_image.h"
#include "game/current_game.h"
#include "platform/graphics.h"
#include "platform/testing.h"
#include "render/scene/camera.h"
#include "render/textures/vram_manager.h"
#include "tests/support/sample_game.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

using namespace sample_game;

class CockpitPictureTest : public ::testing::Test {
protected:
    void SetUp() override {
        Start();
        Script("game.entrantcount(1)");
        world = &Create(GameKind::Custom1P).World();
        Frames(1);
    }
    void TearDown() override { DestroyCurrentGame(); }

    static CarModel& ownCar() { return *SceneContext::current->GetView(0).ownCar; }

    void stepToPhase(int phase) const {
        while (world->state.lightPhase != phase)
            Steps(1);
    }

    // A picture is shown a frame after it is drawn.
    static platform::testing::Frame look() {
        SetVideo(Video::Pictures);
        Frames(3);
        SetVideo(Video::Blind);
        return platform::testing::frame();
    }

    const RaceWorld* world = nullptr;
};

// Runs of the inset's columns that have a bright red pixel.
int litLamps(const platform::testing::Frame& frame) {
    int lamps = 0;
    bool wasLit = false;
    for (u32 x = 16; x < 144; x++) {
        bool isLit = false;
        for (u32 y = 64; y < 144; y++)
            isLit |= (frame.at(x, y) & 0xFF) > 220 && (frame.at(x, y) >> 16 & 0xFF) < 40;
        lamps += isLit && !wasLit;
        wasLit = isLit;
    }
    return lamps;
}

// Reads the seven segments of the digit in that cell of the display's grid; -1 when they make none.
int digitOnDisplay(f32 left, f32 top, f32 width, f32 height) {
    constexpr struct {
        f32 x, y;
    } segments[] = {{0.5f, 0.1f},  {0.5f, 0.5f}, {0.5f, 0.89f}, {0.2f, 0.3f},
                    {0.77f, 0.3f}, {0.2f, 0.7f}, {0.77f, 0.7f}};
    const std::vector<std::string> digits{"1011111", "0000101", "1110110", "1110101", "0101101",
                                          "1111001", "1111011", "1000101", "1111111", "1111101"};
    std::vector<u32> texels(128 * 128);
    platform::graphics::readImage(g_screenImageBlock->start / gs::blockBytes, 2, gs::CT32, 0, 0, 128, 128,
                                  texels.data());
    std::string lit;
    for (const auto& [x, y] : segments)
        lit += (texels[size_t(2 * (top + y * height)) * 128 + size_t(2 * (left + x * width))] & 0xFF) > 100
                   ? '1'
                   : '0';
    const auto found = std::ranges::find(digits, lit);
    return found == digits.end() ? -1 : int(found - digits.begin());
}

TEST_F(CockpitPictureTest, TheInsetsLampsComeOnOneByOneAndGoOutTogether) {
    stepToPhase(0);
    Frames(40);
    for (int phase = 1; phase <= TrackState::allLamps; phase++) {
        stepToPhase(phase);
        Frames(30);
        EXPECT_EQ(litLamps(look()), phase);
    }
    EXPECT_TRUE(ownCar().dynamics->flags & CarDynamicsState::Held);
    stepToPhase(TrackState::lightsOut);
    EXPECT_EQ(litLamps(look()), 0);
    EXPECT_FALSE(ownCar().dynamics->flags & CarDynamicsState::Held);
}

TEST_F(CockpitPictureTest, TheDisplayShowsSpeedAndGear) {
    Tap("triangle");
    stepToPhase(TrackState::lightsOut);
    Act("pad0 press cross");
    Frames(260);  // the inset has faded
    Act("pad0 release cross");
    SetVideo(Video::Pictures);
    const CarDynamicsState shown = *ownCar().dynamics;
    Frames(1);
    SetVideo(Video::Blind);

    const int speed = 100 * digitOnDisplay(2, 2, 20, 24) + 10 * digitOnDisplay(22, 2, 20, 24) +
                      digitOnDisplay(42, 2, 20, 24);
    EXPECT_GT(speed, 100);
    EXPECT_NEAR(speed, shown.speed * 3.6f, 2);
    EXPECT_EQ(digitOnDisplay(20, 30, 10, 14), shown.gear);
}

TEST_F(CockpitPictureTest, TheWheelTurnsToTheSideOfTheKey) {
    Tap("triangle");
    stepToPhase(TrackState::lightsOut);
    for (const auto& [key, side] : {std::pair<std::string, f32>("left", -1), {"right", 1}}) {
        Act("pad0 press " + key);
        Frames(60);
        Act("pad0 release " + key);
        const v4f top = ownCar().visual->inCarDriver->cockpit->wheelBone->r1;
        EXPECT_GT(side * dot(top, SceneContext::current->GetView(0).camera.transform.r0), 0.5f) << key;
    }
}

TEST_F(CockpitPictureTest, ADirtyVisorIsTornOffAlsoAfterTheClockWentBack) {
    InCarDriver& driver = *ownCar().visual->inCarDriver;
    VisorOverlay& visor = g_CockpitDriver->overlay;
    const auto dirtyTexels = [&visor] {
        const u8* const bytes = visor.visorDirt.Pixels().GetPixels();
        return std::count_if(bytes, bytes + DirtLayer::side * DirtLayer::side * 4, std::identity());
    };
    HeadMotion onGrass;
    onGrass.speedFraction = 1;
    onGrass.roughness = 4;
    for (const f32 start : {500.0f, 20.0f}) {
        f32 clock = start;
        for (; clock < start + 9; clock += 0.02f)
            visor.visorDirt.Update(onGrass, clock, 0.02f);
        EXPECT_GT(dirtyTexels(), 1000);

        driver.gestures->Update(clock, {.speedFactor = 0.5f, .roughness = 4}, 0, visor);
        EXPECT_TRUE(driver.gestures->Playing().empty()) << "both hands stay on the wheel on rough ground";
        for (; clock < start + 13; clock += 0.02f)
            driver.gestures->Update(clock, {.speedFactor = 0.5f, .roughness = 1}, 0, visor);
        EXPECT_EQ(dirtyTexels(), 0);
    }
}

TEST_F(CockpitPictureTest, TheDriversViewAllocatesNothingOnRoadOrGravel) {
    Tap("triangle");
    Act("pad0 press cross");
    Frames(2);
    const u64 allocations = Memory::GetAllocationCount();
    Frames(1800);
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
}

TEST_F(CockpitPictureTest, NoFrameChangesWhatTheLastOneIsStillDrawnFrom) {
    Tap("triangle");
    Act("pad0 press cross");
    const u32 changes = platform::testing::chainChanges();
    Frames(900);
    EXPECT_EQ(platform::testing::chainChanges(), changes);
}

TEST_F(CockpitPictureTest, NoGestureComesTwiceInARow) {
    DriverGestures& gestures = *ownCar().visual->inCarDriver->gestures;
    std::vector<std::string> played;
    bool wasPlaying = true;
    for (f32 clock = 1; clock < 1000; clock += 0.25f) {
        gestures.Update(clock, {.roughness = 1}, 0, g_CockpitDriver->overlay);
        const StringRef name = gestures.Playing();
        if (!std::exchange(wasPlaying, !name.empty()) && !name.empty())
            played.emplace_back(name.text, name.length);
    }
    EXPECT_GT(played.size(), 25u);
    EXPECT_EQ(std::ranges::adjacent_find(played), played.end());
}

TEST(HeadMotionTest, KerbsShakeTheHeadAndAStandingCarDoesNot) {
    const auto widestShake = [](f32 speedFactor, f32 roughness) {
        HeadMotion motion;
        f32 widest = 0;
        for (int frame = 0; frame < 500; frame++) {
            motion.Update({}, Zone::Track, {.speedFactor = speedFactor, .roughness = roughness});
            widest = std::max(widest, length(motion.shaker.positionJitter));
        }
        return widest;
    };
    EXPECT_EQ(widestShake(0, 1), 0);
    EXPECT_LT(widestShake(0.7f, 1), 0.004f);
    EXPECT_GT(widestShake(0.7f, 3), 0.008f);
}

}  // namespace
}  // namespace corvanta
