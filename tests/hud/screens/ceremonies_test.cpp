// The grid walk and the podium in a running game.

#include <set>

#include "cameras/cinematic/podium_director.h"
#include "cars/car_model.h"
#include "core/memory/memory.h"
#include "session/race_session.h"
#include "tests/hud/screens/screen_fixture.h"
#include "track/track_data.h"

namespace corvanta {
namespace {

using namespace sample_game;

class Ceremonies : public ScreenFixture {
protected:
    static RaceSession& Session() { return *RaceSession::current; }
    static CinematicDirector* Running() { return Session().RunningCeremony(); }
    static bool HasTheView() {
        return Running() && Session().GetView(0).director == &Running()->GetSequence();
    }

    // Opens a watched race whose mode asks for the podium.
    static PodiumDirector& OpenPodium() {
        Create(GameKind::Spectator);
        Frames(1);
        Player().states.PushState("Podium");
        Frames(2);
        return dynamic_cast<PodiumDirector&>(*Running());
    }
};

TEST_F(Ceremonies, TheGridWalkShowsCarsForNinetySecondsFromItsOwnStart) {
    Create(GameKind::Custom1P);
    GameClock::SetTime(500);
    Steps(1);
    Session().StartGridWalk();
    const CinematicDirector* const walk = Running();
    Session().StartGridWalk();
    Session().StopPodium();
    ASSERT_EQ(Running(), walk);

    std::set<const CarModel*> shown;
    for (int tenths = 0; tenths < 899; tenths++) {
        Frames(1), Steps(4);
        const CarModel* const car = walk->GetCamera().targetCar;
        ASSERT_TRUE(HasTheView() && !Session().GetView(0).hudVisible);
        ASSERT_LT(length(car->GetVectorFrom(Session().GetView(0).camera.transform.r3)), 20);
        shown.insert(car);
    }
    EXPECT_GT(shown.size(), 5u);
    Frames(10);
    EXPECT_TRUE(walk->IsFinished() && !HasTheView() && Session().GetView(0).hudVisible);
    Session().StopGridWalk();
    EXPECT_FALSE(Running());
}

TEST_F(Ceremonies, ThePodiumEndsAtConfirmAndAllocatesNothingMeanwhile) {
    OpenPodium();
    Frames(30);
    const u64 allocations = Memory::GetAllocationCount();
    Frames(500);
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
    EXPECT_TRUE(HasTheView());
    EXPECT_TRUE(
        Says(Drawn([] { Running()->Render(&Session().GetView(0)); }), "ASHGROVE|Aldermoor Racing|1|"));
    Tap("cross");
    EXPECT_EQ(Mode().State(), ModeState::Ended);
}

TEST_F(Ceremonies, BothPodiumsFinishASecondAfterTheirEndUnlessTheGameWasPaused) {
    constexpr f32 behindBothEnds = 108.5f;  // s
    for (std::set<std::pair<int, bool>> tried; tried.size() < 4; DestroyCurrentGame()) {
        PodiumDirector& podium = OpenPodium();
        const bool paused = tried.contains({podium.variant, false});
        tried.insert({podium.variant, paused});
        if (paused) {
            Mode().Pause();
            Frames(2);
            Mode().Resume();
        }
        podium.SetTime(behindBothEnds);
        Frames(45);
        EXPECT_TRUE(HasTheView() && Shows("Podium"));
        Frames(10);
        EXPECT_EQ(Shows("Podium"), paused) << "variant " << podium.variant;
        if (paused) {
            EXPECT_NEAR(podium.GetTime(), 8, 0.2) << "it has begun again";
        }
    }
}

// Where the first view shows the point: 0 is the left or the top of its picture, 1 the right or the bottom.
v4f inPicture(v4f point) {
    const Camera& camera = SceneContext::current->GetView(0).camera;
    const v4f seen = point * RigidInverse(camera.transform);
    const f32 width = 2 * seen.z * std::tan(camera.fov);
    return {0.5f + seen.x / width, 0.5f - seen.y / (0.75f * width), seen.z};
}

TEST_F(Ceremonies, BothPodiumsPlayToTheirEndsWithAllThreeFacesAboveTheCaption) {
    constexpr f32 captionTop = 0.68f, slack = 0.1f;  // of the picture; s
    for (std::set<int> played; played.size() < 2; DestroyCurrentGame()) {
        PodiumDirector& director = OpenPodium();
        if (!played.insert(director.variant).second)
            continue;
        const podium::Timing timing = podium::TimingOf(director.variant);
        u64 allocationsInSpray = 0;
        f32 time = 0;
        while (Shows("Podium")) {
            time = director.GetTime();
            SCOPED_TRACE(testing::Message() << "variant " << director.variant << " at " << time << " s");
            ASSERT_LT(time, timing.end + 2);
            ASSERT_TRUE(HasTheView() && director.GetCamera().CurrentShot()->IsEligible());
            for (int place = 0; place < podium::places; place++) {
                const v4f face = inPicture(director.GetModel(place)->GetBoneMatrixByName("head")->r3);
                ASSERT_TRUE(face.z > 1 && face.x > 0 && face.x < 1 && face.y > 0.05f && face.y < captionTop);
                if (time < timing.sprayStart - slack || time > podium::sprayEnds[place] + 3.5f) {
                    ASSERT_FALSE(director.IsSpraying(place));
                } else if (time > timing.sprayStart + 1 + slack && time < podium::sprayEnds[place] - slack) {
                    ASSERT_TRUE(director.IsSpraying(place));
                }
            }
            const u64 before = Memory::GetAllocationCount();
            Frames(1);
            if (time > timing.sprayStart + 2 && time < timing.end)
                allocationsInSpray += Memory::GetAllocationCount() - before;
        }
        EXPECT_NEAR(time, timing.end + 1, 2 * slack);
        EXPECT_EQ(allocationsInSpray, 0u);
    }
}

TEST_F(Ceremonies, WithoutItsMarkerThePodiumStandsAtTheOrigin) {
    Create(GameKind::Spectator);
    auto& entries = const_cast<PositionList&>(g_TrackData->positions->Section("podiummarker")).entries;
    const std::vector<PositionEntry> kept = std::exchange(entries, {});
    EXPECT_EQ(printed([] { Session().StartPodium(); }), "The track has no podiummarker\n");
    entries = kept;
    Frames(2);
    EXPECT_TRUE(HasTheView());
    EXPECT_LT(length(Running()->GetModel(0)->GetBoneMatrixByName("root")->r3), 1);
}

TEST_F(Ceremonies, AStateThatIsLeftStopsItsCeremony) {
    Create(GameKind::Custom1P);
    for (const StringRef state : {"GridWalk", "Podium"}) {
        Player().states.PushState(state);
        Frames(2);
        EXPECT_TRUE(HasTheView());
        Tap("cross");
        EXPECT_FALSE(Running());
        EXPECT_EQ(Session().GetView(0).director, &Director().GetCurrentCamera());
    }
}

TEST_F(Ceremonies, LeaveNothingBehindWhenTheGameEndsInTheirMiddle) {
    int afterSecond = 0;
    for (int race = 1; race <= 10; race++) {
        Create(GameKind::Spectator);
        Session().StartGridWalk();
        Frames(5);
        if (race % 2 == 0) {
            Session().StartPodium();
            Frames(5);
        }
        DestroyCurrentGame();
        afterSecond = race == 2 ? Memory::GetUsedBytes() : afterSecond;
    }
    EXPECT_EQ(Memory::GetUsedBytes(), afterSecond);
}

}  // namespace
}  // namespace corvanta
