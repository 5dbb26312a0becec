#include "render/scene/visibility.h"

#include "tests/support/drawing_fixture.h"

namespace corvanta {
namespace {

// At a depth of 10 the picture reaches 10 each way, and the planes of the guard band 70.
using Visibility = DrawingTest;

TEST_F(Visibility, ABoxIsCulledInsideOrCrossesPlanes) {
    const struct {
        const char* name;
        v4f min, max;
        int verdict;
    } cases[] = {{"inside", {-1, -1, 10}, {1, 1, 11}, 0},
                 {"over the edge, inside the guard band", {5, -1, 10}, {60, 1, 11}, 0},
                 {"beside the picture", {12, -1, 10}, {13, 1, 11}, culled},
                 {"above it", {-1, 12, 10}, {1, 13, 11}, culled},
                 {"behind the eye", {-1, -1, -5}, {1, 1, 0.5f}, culled},
                 {"behind the far plane", {-1, -1, 1001}, {1, 1, 1002}, culled},
                 {"out to the left", {-80, -1, 10}, {0, 1, 11}, 1},
                 {"out to the right and the top", {0, 0, 10}, {80, 80, 11}, 2 | 8},
                 {"out of the bottom", {0, -80, 10}, {1, 0, 11}, 4},
                 {"through the near plane", {-1, -1, 0.5f}, {1, 1, 5}, 16},
                 {"through the far plane", {-1, -1, 900}, {1, 1, 1100}, 32},
                 {"from the near plane on", {-1, -1, 1}, {1, 1, 5}, 0},
                 {"up to the near plane", {-1, -1, 0.5f}, {1, 1, 1}, 16}};
    for (const auto& c : cases) {
        v4f box[8];
        BoxCorners(box, c.min, c.max);
        EXPECT_EQ(ClassifyBox(view->viewport.planes, box), c.verdict) << c.name;
        EXPECT_EQ(ClassifyBoxMasked(view->viewport.planes, box, 0), 0) << c.name;
        if (c.verdict != culled) {
            EXPECT_EQ(ClassifyBoxMasked(view->viewport.planes, box, 2 | 16), c.verdict & (2 | 16)) << c.name;
        }
    }
}

TEST_F(Visibility, APointIsInViewOnlyWithinThePicture) {
    const FrustumPlane* const planes = view->viewport.planes;
    EXPECT_TRUE(PointInFrustum(planes, {9, -9, 10, 0}));
    EXPECT_FALSE(PointInFrustum(planes, {11, 0, 10, 1}));
    EXPECT_FALSE(PointInFrustum(planes, {0, 0, 1, 1}));
    EXPECT_FALSE(PointInFrustum(planes, {0, 0, -10, 1}));
}

TEST_F(Visibility, AModelsBoxFollowsItsMatrixAndKeepsTheVerdict) {
    BoundingBox box;
    box.SetCube(1);
    Matrix place = Matrix::RotationY(std::numbers::pi_v<f32> / 4);
    place.r3 = {0, 0, 2.2f, 1};  // only turned does it reach the near plane
    EXPECT_EQ(Model::UpdateClipFlags(box, place), 16);
    EXPECT_EQ(box.clipFlags, 16);
    EXPECT_TRUE(PointInBox(box.worldCorners, {1.41f, 0.99f, 3.6f}));
    EXPECT_FALSE(PointInBox(box.worldCorners, {1.42f, 0, 2.2f}));
    EXPECT_FALSE(PointInBox(box.worldCorners, {0, 1, 2.2f}));

    RenderState::SetViewport(nullptr);
    EXPECT_EQ(Model::UpdateClipFlags(box, place), culled);
}

}  // namespace
}  // namespace corvanta
