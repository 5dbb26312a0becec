#include "scenery/set_pieces/crowd_flares.h"

#include "scenery/landscape/landscape_file.h"
#include "scenery/set_pieces/crowd_place.h"
#include "tests/support/drawing_fixture.h"

namespace corvanta {

namespace {

class CrowdLife : public DrawingTest {
protected:
    void watch(CrowdFlares& crowd, int frames, const CrowdFlareSpot* spot) {
        while (frames-- > 0) {
            particles->Update(view->time += 0.02f);
            crowd.SetSource(spot);
            crowd.Render(&*view);
        }
    }
    void turnRound() { view->camera.SetTransform(Matrix::RotationY(3.14f)); }
    static auto flagsInUse(const CrowdFlares& crowd) {
        return std::ranges::count(crowd.flags, true, &CrowdFlares::WavedFlag::inUse);
    }
    const ParticleSystem& flare() const { return particles->Systems().back(); }

    // 20 m long and 50 m ahead; it rises away from the camera.
    CrowdFlareSpot stand{.corners = {v4f{-10, 8, 60}, v4f{10, 8, 60}, v4f{10, 0, 50}, v4f{-10, 0, 50}},
                         .reservedA = {},
                         .brightness = {40, 80, 120, 0},
                         .reservedB = {}};
    std::optional<GParticleManager> particles{std::in_place};
};

TEST_F(CrowdLife, APlaceLiesBetweenTheCornersWhicheverWayTheyGoRound) {
    const CrowdPlace place = CrowdPlace::At(stand, 0.25f, 0.5f);
    EXPECT_EQ(place.position, (v4f{-5, 4, 55, 1}));
    EXPECT_EQ(place.brightness, 40);
    EXPECT_TRUE(place.Faces({}));
    EXPECT_FALSE(place.Faces({0, 0, 70}));
    std::ranges::reverse(stand.corners);
    EXPECT_EQ(CrowdPlace::At(stand, 0.25f, 0.5f).position, place.position);
}

TEST_F(CrowdLife, FlagsAndTheFlareStayWhileTheyAreSeenAndMoveOnAfterwards) {
    CrowdFlares crowd(true);
    watch(crowd, 50, nullptr);
    EXPECT_EQ(flagsInUse(crowd), 0);
    watch(crowd, 60, &stand);
    EXPECT_EQ(flagsInUse(crowd), 6);
    const v4f first = flare().emitterMatrix.r3;
    watch(crowd, 300, &stand);
    EXPECT_EQ(flare().emitterMatrix.r3, first);

    turnRound();
    watch(crowd, 250, &stand);
    EXPECT_EQ(flagsInUse(crowd), 0);
    EXPECT_NE(flare().emitterMatrix.r3, first);

    particles->SetAllSystemsState(PS_Idle);
    watch(crowd, 30, &stand);
    EXPECT_EQ(flare().GetState(), PS_Running);
    EXPECT_EQ(particles->FreeSystemCount(), 49);
    particles.reset();
}

TEST_F(CrowdLife, WithoutFlaresThereAreStillFlashesAndTheyStartAnewWhenTheClockGoesBack) {
    CrowdFlares crowd(false);
    EXPECT_FALSE(crowd.flashes.IsFlashing(0));
    for (const f32 start : {100.0f, 1.0f}) {
        view->time = start;
        crowd.Rewind(nullptr);
        watch(crowd, 1, &stand);
        EXPECT_TRUE(crowd.flashes.IsFlashing(view->time));
        watch(crowd, 10, &stand);
        EXPECT_FALSE(crowd.flashes.IsFlashing(view->time));
    }
    EXPECT_EQ(particles->FreeSystemCount(), 50);
}

}  // namespace

}  // namespace corvanta
