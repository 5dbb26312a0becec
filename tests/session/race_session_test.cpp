#include "session/race_session.h"

#include <gtest/gtest.h>

#include "core/memory/memory.h"
#include "core/published.h"
#include "game/current_game.h"
#include "game/frame_loop.h"
#include "platform/testing.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

// Counts the calls of its functions, and can ask to be deleted.
struct Witness : SceneObject {
    struct Counts {
        int drawn = 0, updated = 0, rewound = 0, deleted = 0;
    };

    explicit Witness(Counts& into) : SceneObject(RL_Effects, renders | updates), counts(into) {}
    ~Witness() override { counts.deleted++; }

    void Render(SceneView*) override { counts.drawn++; }
    void Rewind(FrameContext*) override { counts.rewound++; }
    void Update(FrameContext*) override {
        counts.updated++;
        if (leaving)
            SceneContext::current->QueueDeletion(std::move(leaving));
    }

    Counts& counts;
    std::unique_ptr<SceneObject> leaving;  // the witness itself, when it is to ask for its deletion
};

class RaceSessionTest : public ::testing::Test {
protected:
    void SetUp() override {
        Start();
        mode = &Create(GameKind::Custom1P);
        session = RaceSession::current;
        Frames(2);
    }
    void TearDown() override { DestroyCurrentGame(); }

    // Builds the scene anew for this many players, who drive the cars of the first grid slots.
    void rebuildFor(int players) {
        const Subscription<ServerInitBlock> published;
        ServerInitBlock& init = const_cast<ServerInitBlock&>(*published);
        init.playerCount = u8(players);
        for (int player = 1; player < players; player++)
            init.playerSlots[player] = u8(player - 1);
        session->RaceScene();
    }

    Server* mode = nullptr;
    RaceSession* session = nullptr;
    Witness::Counts counts;
};

TEST_F(RaceSessionTest, OnlyTheFirstUpdateOfAFrameMovesAndDrawsTheScene) {
    const Witness witness(counts);
    const f32 before = session->Time();
    const u32 pictures = platform::testing::pictures();
    Steps(10);
    EXPECT_EQ(counts.updated + counts.drawn, 0);
    EXPECT_EQ(platform::testing::pictures(), pictures);

    MainLoopStart();
    Steps(10);
    MainLoopEnd();
    EXPECT_EQ(counts.updated, 1);
    EXPECT_EQ(counts.drawn, 1);
    EXPECT_NEAR(session->Time() - before, 20 * 0.02f, 1e-4f);
}

TEST_F(RaceSessionTest, APausedSceneIsDrawnButStandsStill) {
    const Witness witness(counts);
    mode->Pause();
    Frames(3);
    EXPECT_TRUE(session->paused);
    EXPECT_EQ(counts.drawn, 3);
    EXPECT_EQ(counts.updated, 0);

    mode->Resume();
    Frames(1);
    EXPECT_EQ(counts.updated, 1);
}

TEST_F(RaceSessionTest, AClockThatGoesBackRewindsTheSceneOnce) {
    const Witness witness(counts);
    Frames(100);
    mode->HandleEvent(ModeEvent::Replay);
    ASSERT_FALSE(mode->IsLive());
    Frames(5);
    EXPECT_EQ(counts.rewound, 1);
}

TEST_F(RaceSessionTest, AnObjectThatAsksForItsEndIsNotDrawnAgainAndDeletedBeforeTheNextPass) {
    auto* const witness = new Witness(counts);
    witness->leaving.reset(witness);
    Frames(1);
    EXPECT_EQ(counts.drawn + counts.deleted, 0);
    Frames(1);
    EXPECT_EQ(counts.updated, 1);
    EXPECT_EQ(counts.deleted, 1);
}

TEST_F(RaceSessionTest, ASecondSceneTakesTheFirstOneDown) {
    session->QueueDeletion(std::make_unique<Witness>(counts));
    session->RaceScene();
    EXPECT_EQ(counts.deleted, 1);
    EXPECT_EQ(session->cars.size(), 20u);
    EXPECT_TRUE(Frames(2));
}

TEST_F(RaceSessionTest, PlayersShareTheScreenInHalvesOrQuarters) {
    using Place = std::array<int, 5>;  // x, y, width, height, scale of detail
    const std::vector<Place> layouts[] = {
        {{0, 0, 512, 512, 1}},
        {{0, 0, 512, 256, 2}, {0, 256, 512, 256, 2}},
        {{0, 0, 256, 256, 1}, {256, 0, 256, 256, 1}, {0, 256, 256, 256, 1}},
    };
    for (const std::vector<Place>& expected : layouts) {
        rebuildFor(int(expected.size()));
        Frames(2);
        std::vector<Place> places;
        for (const auto& view : session->views) {
            const Viewport& port = view->viewport;
            places.push_back({port.x, port.y, port.width, port.height, int(port.lodBias)});
        }
        EXPECT_EQ(places, expected);
    }
    session->LayoutViews(0, 0, 100, 0, false);
    session->SetViewMode(ViewMode::FullScreen, false);
    ASSERT_EQ(session->views.size(), 1u);
    EXPECT_EQ(session->GetView(0).viewport.height, 512);
}

TEST_F(RaceSessionTest, TwoViewsShowTwoCarsEachInItsHalf) {
    const Published<PlayerRecord> second(StringRef("player1").hash(), {.controlledCar = 1, .viewedCar = 1});
    rebuildFor(2);
    SetVideo(Video::Pictures);
    Frames(4);

    // Looks at the nose just ahead of the camera: the first player's car is yellow, the second's is red.
    const platform::testing::Frame frame = platform::testing::frame();
    const auto count = [&](u32 top, bool yellow) {
        int pixels = 0;
        for (u32 y = top + 200; y < top + 256; y++)
            for (u32 x = 216; x < 296; x++) {
                const u32 red = frame.at(x, y) & 0xFF, green = frame.at(x, y) >> 8 & 0xFF,
                          blue = frame.at(x, y) >> 16;
                pixels += red > 120 && blue < red / 2 && (green > red / 2) == yellow;
            }
        return pixels;
    };
    EXPECT_GT(count(0, true), 500 + count(0, false));
    EXPECT_GT(count(256, false), 500 + count(256, true));
}

TEST_F(RaceSessionTest, ARunningRaceAllocatesNothingWithOrWithoutFrames) {
    Act("pad0 press cross");
    Frames(10);
    const u64 allocations = Memory::GetAllocationCount();
    for (int i = 0; i < 500; i++) {
        Frames(1);
        Steps(9);
    }
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
}

}  // namespace
}  // namespace corvanta
