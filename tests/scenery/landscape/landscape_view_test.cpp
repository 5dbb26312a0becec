#include "scenery/landscape/landscape_view.h"

#include <gtest/gtest.h>

#include "render/render_target.h"
#include "render/scene/camera.h"
#include "tests/scenery/landscape/small_landscape.h"

namespace corvanta {
namespace {

enum class Seen { Ordinary, LongLens, ReducedRange, EnvironmentMap };

struct Sighting {
    const char* what;
    v4f place;  // of a cube of 2 m; the camera looks along z from the origin
    u16 detail;
    Seen seen;
    int flag;
    bool inGrid = true, gridOnly = false;
};

int flagOf(const Sighting& cube) {
    SmallLandscape parts;
    parts.clusters[0].centre += cube.place;
    parts.clusters[0].halfExtent = {1, 1, 1, 0};
    parts.members[0] = {cube.place.x, cube.place.z, cube.place.y, 0, cube.detail};
    parts.pvsOnlyClusters = cube.gridOnly;
    if (cube.inGrid)
        parts.visibility.Set(0);
    LandscapeFile file;
    EXPECT_TRUE(SmallLandscape::read(parts.bytes(), file));

    RenderTarget target;
    Camera camera;
    Viewport viewport("test");
    viewport.x = viewport.y = 0;
    target.width = target.height = viewport.width = viewport.height = 512;
    viewport.target = &target;
    viewport.lodBias = cube.seen == Seen::LongLens ? 2 : 0.5f;
    viewport.SetCamera(&camera);
    viewport.Update(false);

    LandscapePassState::current.flags[0] = 99;  // from the view before
    const LandscapeView view(file, viewport, cube.seen == Seen::ReducedRange);
    if (cube.seen == Seen::EnvironmentMap) {
        view.MarkForEnvMap();
    } else {
        view.MarkGridOnly();
        view.MarkInView();
    }
    return LandscapePassState::current.flags[0];
}

TEST(LandscapeView, FlagsWhatIsSeenWithItsFadeAndItsNeedForClipping) {
    using enum Seen;
    const Sighting cases[] = {
        {"straight ahead", {0, 0, 50}, 3, Ordinary, 127},
        {"behind", {0, 0, -50}, 3, Ordinary, 0},
        {"on the picture's edge", {18.1f, 0, 50}, 3, Ordinary, 255},
        {"fading", {0, 0, 120}, 3, Ordinary, 60},  // 127 x (150² - 120²) / (150² - 75²)
        {"too far for its class", {0, 0, 151}, 3, Ordinary, 0},
        {"near enough for another", {0, 0, 1100}, 0, Ordinary, 127},
        {"twice as far with twice the scale", {0, 0, 240}, 3, LongLens, 60},
        {"beyond a reduced range", {0, 0, 251}, 0, ReducedRange, 0},
        {"hidden by the grid", {0, 0, 50}, 0, Ordinary, 0, false},
        {"by the grid alone", {0, 0, -5000}, 3, Ordinary, 255, true, true},
        {"by the grid alone, never mirrored", {0, 9, 0}, 0, EnvironmentMap, 0, true, true},
        {"mirrored from behind", {0, 9, -30}, 0, EnvironmentMap, 127},
        {"too flat to be mirrored", {0, 9, -40}, 0, EnvironmentMap, 0},
        {"too low to be mirrored", {0, 0.9f, 0}, 0, EnvironmentMap, 0},
    };
    for (const Sighting& cube : cases)
        EXPECT_EQ(flagOf(cube), cube.flag) << cube.what;
}

}  // namespace
}  // namespace corvanta
