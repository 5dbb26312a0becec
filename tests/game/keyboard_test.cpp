// The car can be driven with four keys that are either down or up.

#include <gtest/gtest.h>

#include <cmath>

#include "cameras/replay_director.h"
#include "game/current_game.h"
#include "tests/support/line_follower.h"
#include "tests/support/sample_game.h"
#include "track/track_data.h"

namespace corvanta {
namespace {

using namespace sample_game;

class KeyboardTest : public ::testing::Test {
protected:
    static constexpr int reactionFrames = 5;  // no key changes more often

    void SetUp() override {
        Start();
        Script("game.entrantcount(1)");
        const RaceWorld& world = Create(GameKind::Custom1P).World();
        car = world.cars[0];
        const TrackData& track = world.trackData;
        eyes.emplace(*track.racingLine, LineFollower::Closed, track.racingLines->bends);
        eyes->style.bendShare = 0.9f;
        eyes->style.braking = 20;
        while (world.state.lightPhase != TrackState::lightsOut)
            Frames(1);
    }
    void TearDown() override { DestroyCurrentGame(); }

    void hold(const char* button, bool down) const {
        Act(std::string(down ? "pad0 press " : "pad0 release ") + button);
    }

    // Looks at the road, chooses the keys and keeps them for a while.
    void drive() {
        const CarControlBlock wanted = eyes->Controls(car->dynamics);
        const TrackLine& line = *g_RacingLine;
        const RigidBodyState& body = car->dynamics.state;
        const f32 sight = 8 + 0.45f * car->Speed();  // m
        const v4f ahead = body.ToBody(line.Interpolate(eyes->Way() + sight) - body.position);
        const f32 turnRate = 2 * car->Speed() * ahead.x / (sight * sight);  // rad/s, on an arc to that point
        const f32 lacking = turnRate - dot(body.angularVelocity, body.Up());
        hold("right", lacking > 0.03f && turnRate > 0);
        hold("left", lacking < -0.03f && turnRate < 0);
        hold("cross", wanted.throttle > 60);
        hold("square", wanted.brake > 15);
        watch(reactionFrames);
    }

    void watch(int frames) {
        for (int i = 0; i < frames; i++) {
            Frames(1);
            touches += car->dynamics.dynamics.contactKind == WallContact;
            slide = std::max(slide, std::abs(car->dynamics.dynamics.slide));
        }
    }

    CarLogic* car = nullptr;
    std::optional<LineFollower> eyes;
    int touches = 0;
    f32 slide = 0;
};

TEST_F(KeyboardTest, ALapIsDrivenInGoodTimeWithoutTouchingABarrier) {
    for (int frames = 0; frames < 50 * 130 && !car->state.lastLap.IsValid(); frames += reactionFrames)
        drive();
    EXPECT_EQ(touches, 0);
    ASSERT_TRUE(car->state.lastLap.IsValid());
    EXPECT_LT(car->state.lastLap.lap, 110);
    std::printf("A lap by keys: %.1f s\n", car->state.lastLap.lap);
}

TEST_F(KeyboardTest, ATapAtTopSpeedMovesTheCarOverAndDoesNotSpinIt) {
    eyes->style.bendShare = 2;
    eyes->Place(car->dynamics, g_RacingLine->Wrap(g_RacingLine->FindNearestPoint(car->Position()) - 250));
    for (int frames = 0; frames < 50 * 20 && car->Speed() < 300 / 3.6f; frames += reactionFrames)
        drive();
    ASSERT_GE(car->Speed(), 300 / 3.6f);
    hold("left", false);
    hold("right", false);
    watch(10);

    const RigidBodyState before = car->dynamics.state;
    slide = 0;
    hold("right", true);
    watch(reactionFrames);
    hold("right", false);
    watch(40);
    const f32 aside = before.ToBody(car->Position() - before.position).x;
    EXPECT_GT(aside, 0.3f);
    EXPECT_LT(aside, 5);
    EXPECT_LT(slide, 0.05f);
    std::printf("A tap moves it by %.2f m\n", aside);
}

}  // namespace
}  // namespace corvanta
