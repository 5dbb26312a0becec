#include "effects/weather/sky.h"

#include <gtest/gtest.h>

#include "core/published.h"
#include "core/streams/memory_streams.h"
#include "platform/numbers.h"
#include "race/track_state.h"
#include "tests/support/landscape_scene.h"

namespace corvanta {
namespace {

TEST(SkyFiles, LieInFoldersByRegionAndWeather) {
    EXPECT_STREQ(SkyFiles::Path(2, 2, 1).text, "skys/europe/rain/_lr_.pct");
    EXPECT_STREQ(SkyFiles::Path(10, 3, 2).text, "skys/sunset07/top.pct");
    EXPECT_STREQ(SkyFiles::Path(31, 0, 0).text, "skys/sunset28/_fb_.pct");
}

class Skies : public ::testing::Test {
protected:
    Skies() {
        track.phase = RacePhase::Running;
        scene.landscape.reset();
    }

    v4f ColourTowards(v4f direction) {
        scene.view->camera.SetTransform(
            Matrix::FromDirections(platform::safeNormalise(direction), {0, 1, 0, 0}));
        return meanColour(scene.Picture(), {192, 192, 128, 128});
    }
    v4f Overhead() { return ColourTowards({0, 1, 0.01f}); }

    // Time passes only for the loader.
    void Update(int count) {
        Thread::Sleep(500);
        for (int i = 0; i < count; i++)
            scene.layers.UpdatePass();
    }

    static constexpr i32 storm = 4;
    Published<TrackState> track;
    LandscapeScene scene;
};

TEST_F(Skies, TheOldSkyStaysWhileTheNewOneIsReadAndThenFadesOver) {
    const v4f fair = Overhead();
    scene.weather.kind = storm;
    for (int i = 0; i < 2 * Sky::fadeSteps; i++)  // the loader gets no time, and nothing waits for it
        scene.layers.UpdatePass();
    EXPECT_LT(length(Overhead() - fair), 2);

    Update(Sky::fadeSteps / 2);
    const v4f halfway = Overhead();
    scene.weather.kind = 2;  // has to wait
    Update(Sky::fadeSteps / 2 - 10);
    const v4f stormy = Overhead();
    EXPECT_GT(length(stormy - fair), 40);
    EXPECT_LT(length(halfway - (fair + stormy) * 0.5f), 4);

    Update(20);
    Update(Sky::fadeSteps);
    EXPECT_GT(length(Overhead() - stormy), 20);
}

TEST_F(Skies, ANewSessionBeginsUnderItsOwnSky) {
    const v4f fair = Overhead();
    scene.weather.kind = storm;
    scene.layers.UpdatePass();
    Update(Sky::fadeSteps / 2);

    track.phase = RacePhase::NotStarted;
    scene.layers.UpdatePass();
    const v4f stormy = Overhead();
    EXPECT_GT(length(stormy - fair), 40);
    Update(Sky::fadeSteps);
    EXPECT_LT(length(Overhead() - stormy), 2);
}

TEST_F(Skies, ShowNoSeamWhereFacesMeet) {
    scene.view->camera.SetFieldOfView(false, 0.05f);
    for (const v4f edge : {v4f{1, 0.4f, 1},
                           {-1, 0.4f, 1},
                           {1, 0.4f, -1},
                           {-1, 0.4f, -1},
                           {0, 1, 1},
                           {0, 1, -1},
                           {1, 1, 0},
                           {-1, 1, 0}}) {
        ColourTowards(edge);
        const platform::testing::Frame frame = platform::testing::frame();
        f32 steepest = 0;
        for (u32 i = 128; i < 384; i++)
            steepest = std::max(
                {steepest, length(meanColour(frame, {i, 250, 1, 8}) - meanColour(frame, {i + 1, 250, 1, 8})),
                 length(meanColour(frame, {250, i, 8, 1}) - meanColour(frame, {250, i + 1, 8, 1}))});
        EXPECT_LT(steepest, 6) << edge.x << " " << edge.y << " " << edge.z;
    }
}

TEST_F(Skies, APictureThatIsTooLongLeavesOnlyItsFacesOut) {
    int size = 0;
    const std::unique_ptr<char[]> sound = Input::load("skys/europe/storm/top.pct", size);
    const std::string longer = std::string(sound.get(), size_t(size)) + "!";
    const InputMemSource source("skys/europe/storm/top.pct", longer.data(), int(longer.size()), "test");
    scene.weather.kind = 77;  // counts as a storm
    Update(2);
    Update(Sky::fadeSteps);
    EXPECT_EQ(length(Overhead()), 0);
    EXPECT_GT(length(ColourTowards({0, 0.3f, 1})), 50);
}

TEST_F(Skies, CanEndWhileItsFilesAreRead) {
    scene.weather.kind = storm;
    Update(2);
    scene.objects.Clear();
    EXPECT_EQ(Sky::Instance(), nullptr);
}

}  // namespace
}  // namespace corvanta
