#include "scenery/landscape/track_lights.h"

#include <gtest/gtest.h>

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "scenery/landscape/specular_highlights.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

v4f towardsLight(int index) {
    const Matrix& m = LightSet::global.directionMatrix;
    return index == 0 ? v4f{m.r0.x, m.r1.x, m.r2.x} : v4f{m.r0.y, m.r1.y, m.r2.y};
}

class LightsFile {
public:
    LightsFile(const std::vector<StoredLight>& stored, u32 claimedCount)
        : bytes(bytesOf(v4f{9, 9, 9, 9}, claimedCount) + bytesOfList(stored).substr(4)),
          source("t.lights", bytes.data(), int(bytes.size()), "lights"),
          lights("t.lights") {
        lights.Install();
    }

private:
    const std::string bytes;
    const InputMemSource source;
    TrackLights lights;
};

TEST(TrackLights, TheSunTakesTheHeadingOfTheFirstBrightestLight) {
    constexpr v4f dim{0.2f, 0, 0}, bright{0, 1, 0};
    const struct {
        const char* what;
        std::vector<StoredLight> lights;
        u32 count;
        v4f sun;
    } cases[] = {
        {"none", {}, 0, {-0.6402f, 0.7682f, 0}},
        {"black", {{{0, 0, 1}, {}}}, 1, {-0.6402f, 0.7682f, 0}},
        {"two equal", {{{1, 0, 0}, dim}, {{0, 7, 0.9f}, bright}, {{1, 0, 0}, bright}}, 3, {0, 0.8f, -0.6f}},
        {"fewer than it says", {{{0, 7, 0.9f}, dim}}, 4000000000, {0, 0.8f, -0.6f}},
    };
    for (const auto& [what, lights, count, sun] : cases) {
        const LightsFile file(lights, count);
        EXPECT_LT(length(towardsLight(0) - sun), 1e-3f) << what;
        EXPECT_NEAR(dotXZ(towardsLight(1), sun) / lengthXZ(sun) / lengthXZ(towardsLight(1)), -0.309f, 2e-3f)
            << what;
        EXPECT_EQ(LightSet::global.ambient, (v4f{0.45f, 0.45f, 0.45f, 1})) << what;
    }
}

TEST(SpecularHighlights, ComeFromTheSunsHeadingAtALowElevation) {
    if (!Renderer::textureManager)
        Renderer::textureManager = new TextureManager;
    {
        const LightsFile file({{{0, -1, 1}, {1, 1, 1}}}, 1);
        const SpecularHighlights highlights("nowhere");
        EXPECT_LT(length(highlights.Direction(0) - v4f{0, 0.4f, -0.9165f}), 1e-3f);
        EXPECT_LT(length(highlights.Direction(4) - v4f{0, 0, -1}), 1e-3f);
    }
    const LightsFile overhead({{{0, -1, 0}, {1, 1, 1}}}, 1);
    Console console;
    const SpecularHighlights highlights("nowhere");
    EXPECT_EQ(console.text(), "buggered up the maths somewhere\n");
    EXPECT_EQ(highlights.Direction(4), (v4f{0, 0, 0, 1}));
}

}  // namespace
}  // namespace corvanta
