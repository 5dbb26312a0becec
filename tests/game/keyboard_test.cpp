// The car can be driven with four keys that are either down or up.

#include <gtest/gtest.h>

#include <cmath>

#include "cameras/replay_director.h"
#include "database/track.h"
#include "game/current_game.h"
#include "sample/gen/circuit/events.h"
#include "tests/support/key_driver.h"
#include "tests/support/paths.h"
#include "tests/support/sample_game.h"
#include "track/track_data.h"

namespace corvanta {
namespace {

using namespace sample_game;

class KeyboardTest : public ::testing::Test {
protected:
    static constexpr int reactionFrames = KeyDriver::reactionFrames;

    void SetUp() override { Start(); }

    void startAlone(const std::string& choices = "") {
        Script("game.entrantcount(1) " + choices);
        const RaceWorld& world = Create(GameKind::Custom1P).World();
        car = world.cars[0];
        keys.emplace(*car);
        while (world.state.lightPhase != TrackState::lightsOut)
            Frames(1);
    }
    void TearDown() override { DestroyCurrentGame(); }

    void drive() {
        keys->ChooseKeys();
        watch(reactionFrames);
    }

    void watch(int frames) {
        for (int i = 0; i < frames; i++) {
            Frames(1);
            touches += car->dynamics.telemetry.contactKind == WallContact;
            slide = std::max(slide, std::abs(car->dynamics.telemetry.slide));
        }
    }

    CarLogic* car = nullptr;
    std::optional<KeyDriver> keys;
    int touches = 0;
    f32 slide = 0;
};

class KeyboardLap : public KeyboardTest, public testing::WithParamInterface<std::string> {
    void TearDown() override {
        KeyboardTest::TearDown();
        Script("game.track(1)");
    }
};

INSTANTIATE_TEST_SUITE_P(, KeyboardLap,
                         testing::ValuesIn(samplegen::circuitKeys(sourcePath("sample/circuits"))),
                         [](const auto& circuit) { return circuit.param; });

TEST_P(KeyboardLap, IsDrivenInGoodTimeWithoutTouchingABarrier) {
    startAlone("game.track('" + GetParam() + "')");
    keys->eyes.style.bendShare = 0.85f;
    for (int frames = 0; frames < 50 * 130 && !car->state.lastLap.IsValid(); frames += reactionFrames)
        drive();
    EXPECT_EQ(touches, 0);
    ASSERT_TRUE(car->state.lastLap.IsValid());
    EXPECT_LT(car->state.lastLap.lap, 1.4f * car->world.track.LapRecord);
    std::printf("A lap by keys: %.1f s\n", car->state.lastLap.lap);
}

TEST_F(KeyboardTest, WithBrakingHelpALearnerGetsRoundWithHisFootDown) {
    const struct {
        const char* weather;
        f32 slowestLap;  // s; in the sun that of the gentlest rivals
    } rows[] = {{"heavyrain", 115}, {"sunny", 95}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.weather);
        startAlone("game.difficulty(game.learner) game.climate(game." + std::string(row.weather) + ")");
        Script("game.difficulty(game.rookie)");  // for later games
        int offRoad = 0;
        slide = 0;
        for (int frames = 0; frames < 50 * 130 && !car->state.lastLap.IsValid(); frames += reactionFrames) {
            keys->ChooseKeys();
            KeyDriver::Hold("cross", true);
            KeyDriver::Hold("square", false);
            watch(reactionFrames);
            offRoad += car->dynamics.offRoad != 0;
        }
        EXPECT_EQ(offRoad, 0);
        EXPECT_LT(slide, 0.5f) << "he spins";
        EXPECT_TRUE(car->state.lastLap.IsValid());
        EXPECT_LT(car->state.lastLap.lap, row.slowestLap);
        TearDown();
    }
}

TEST_F(KeyboardTest, ATapAtTopSpeedMovesTheCarOverAndDoesNotSpinIt) {
    startAlone();
    keys->eyes.style.bendShare = 2;
    keys->eyes.Place(car->dynamics,
                     g_RacingLine->Wrap(g_RacingLine->FindNearestPoint(car->Position()) - 250));
    for (int frames = 0; frames < 50 * 20 && car->Speed() < 300 / 3.6f; frames += reactionFrames)
        drive();
    ASSERT_GE(car->Speed(), 300 / 3.6f);
    KeyDriver::Hold("left", false);
    KeyDriver::Hold("right", false);
    watch(10);

    const RigidBodyState before = car->dynamics.state;
    slide = 0;
    KeyDriver::Hold("right", true);
    watch(reactionFrames);
    KeyDriver::Hold("right", false);
    watch(40);
    const f32 aside = before.ToBody(car->Position() - before.position).x;
    EXPECT_GT(aside, 0.3f);
    EXPECT_LT(aside, 5);
    EXPECT_LT(slide, 0.05f);
    std::printf("A tap moves it by %.2f m\n", aside);
}

}  // namespace
}  // namespace corvanta
