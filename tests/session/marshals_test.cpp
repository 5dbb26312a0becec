#include "scenery/set_pieces/marshals.h"

#include <gtest/gtest.h>

#include "cars/car_model.h"
#include "game/current_game.h"
#include "game/game_factory.h"
#include "tests/support/sample_game.h"
#include "track/track_data.h"
#include "view/scene_context.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

using namespace sample_game;

class MarshalsTest : public ::testing::Test {
protected:
    void SetUp() override {
        Start();
        Script("game.entrantcount(1) game.lapcount(2) j4exec.set_options_from_fe()");
        g_ServerOptions.forceAIControl = true;
        CreateGame(GameKind::Custom1P);
        Frames(1);
        for (SceneObject* object : RenderLayers::records[RL_OrviksSkins].all)
            marshals = marshals ? marshals : dynamic_cast<Marshals*>(object);
        ASSERT_TRUE(marshals);
    }
    void TearDown() override { DestroyCurrentGame(); }

    bool showsChequeredFlag() const {
        return std::ranges::any_of(marshals->figures, [](const MarshalFigure& figure) {
            return figure.ShownFlag() == MarshalFlag::Chequered;
        });
    }

    Marshals* marshals = nullptr;
};

TEST(MarshalSignalTest, TheMostUrgentFlagIsShown) {
    using enum MarshalFlag;
    const struct {
        u32 status;
        std::optional<FlagSignal> signal;
    } cases[] = {{CarStatus::Contact, {}},
                 {CarStatus::Yellow | CarStatus::BlueWaved, {{Yellow, false}}},
                 {CarStatus::YellowOnLine, {{Yellow, true}}},
                 {CarStatus::BlueWaved | CarStatus::Green, {{Blue, true}}},
                 {CarStatus::Green | CarStatus::Black, {{Black, false}}}};
    for (const auto& [status, signal] : cases)
        EXPECT_EQ(SignalForStatus(status), signal) << status;
}

TEST_F(MarshalsTest, AllStandOnBoxesAndFaceTheRoad) {
    EXPECT_EQ(marshals->posts.size(), 15u);
    EXPECT_EQ(std::ranges::count(marshals->posts, true, &MarshalPost::startLine), 1);
    for (const MarshalPost& post : marshals->posts) {
        const v4f toRoad = g_TrackData->racingLine->points[size_t(post.trackPoint)] - post.transform.r3;
        EXPECT_TRUE(post.hasBox) << post.trackPoint;
        EXPECT_GT(dot(toRoad, post.transform.r2), 0.95f * length(toRoad)) << post.trackPoint;
    }
}

TEST_F(MarshalsTest, OneFlagIsLoweredBeforeAnotherIsTaken) {
    MarshalFigure& figure = marshals->figures[0];
    const auto shownAfterAWhile = [&](std::optional<FlagSignal> call) {
        figure.Signal(call);
        for (int i = 0; i < 100; i++)
            figure.Refresh(marshals->posts[0], {});
        return figure.ShownFlag();
    };
    Frames(2);
    EXPECT_EQ(shownAfterAWhile({}), std::nullopt);
    EXPECT_EQ(shownAfterAWhile({{MarshalFlag::Yellow, true}}), MarshalFlag::Yellow);
    EXPECT_EQ(shownAfterAWhile({{MarshalFlag::Blue}}), std::nullopt);
    EXPECT_EQ(shownAfterAWhile({{MarshalFlag::Blue}}), MarshalFlag::Blue);
}

TEST_F(MarshalsTest, TheChequeredFlagComesAtTheEndAndNotALapEarlier) {
    const CarLogicState& car = *SceneContext::current->cars[0]->logic;
    for (const int lap : {0, 1}) {
        while (car.laps < lap || car.lapFraction < 0.93f)
            Steps(10);
        bool shown = false;
        while (car.laps == lap && Frames(1))
            shown |= showsChequeredFlag();
        EXPECT_EQ(shown, lap == 1);
    }
    marshals->Reset();
    Frames(2);
    EXPECT_FALSE(showsChequeredFlag());
}

}  // namespace
}  // namespace corvanta
