#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "core/memory/memory.h"
#include "core/streams/memory_streams.h"
#include "platform/packets.h"
#include "render/display.h"
#include "render/textures/vram_manager.h"
#include "scenery/landscape/specular_highlights.h"
#include "scenery/set_pieces/crowd_flares.h"
#include "tests/scenery/landscape/small_landscape.h"
#include "tests/support/console.h"
#include "tests/support/landscape_scene.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

using platform::testing::PixelRectangle;

class AshdenePark : public ::testing::Test {
protected:
    void LookAlongRoad(f64 station, f64 height = 1.2) {
        scene.Look({{station, 0}, height}, {{station + 60, 0}, height});
    }

    f32 Brightness(PixelRectangle part) {
        return length(meanColour(scene.Picture(), part)) / std::sqrt(3.0f);
    }

    // The depths of the last picture. The far plane and all behind it have less than 300.
    static std::vector<u32> Depths(PixelRectangle part) {
        std::vector<u32> depths = platform::testing::framePixels(Display::DrawTarget().depth->start / 256, 8,
                                                                 platform::gs::Z24, part);
        for (u32& depth : depths)
            depth &= 0xFFFFFF;
        return depths;
    }

    static constexpr PixelRectangle roadAhead{206, 330, 100, 60}, middle{240, 240, 32, 32};
    LandscapeScene scene;
};

TEST_F(AshdenePark, NoViewRoundTheLapHasAHoleOrTooManyTriangles) {
    for (f64 station = 0; station < scene.circuit.line().length(); station += 300)
        for (const f64 height : {1.2, 100.0}) {
            LookAlongRoad(station, height);
            platform::testing::gsRegisters();
            scene.Draw();
            const auto completesTriangle = [](const auto& write) {
                return write.number == platform::gs::XYZF2;
            };
            const auto triangles = std::ranges::count_if(platform::testing::gsRegisters(), completesTriangle);
            EXPECT_TRUE(triangles > 3000 && triangles < 45000)
                << triangles << " at " << station << ", " << height << " m up";

            // From above, the land ends some degrees below the horizon, and the ring of hills goes on.
            const u32 top = height < 2 ? 300 : 350;
            const auto gaps = std::ranges::count_if(Depths({0, top, 512, 512 - top}),
                                                    [](u32 depth) { return depth < 300; });
            EXPECT_LE(gaps, 3) << "at " << station << ", " << height << " m up";
        }
    EXPECT_EQ(platform::testing::chainsBrokenOff(), 0u);
}

TEST_F(AshdenePark, TheRoadIsDrawnAtTheHeightAtWhichCarsDrive) {
    for (f64 station = 17; station < scene.circuit.line().length(); station += 211) {
        const samplegen::Spot spot{station, std::fmod(station, 12) - 6};
        scene.Look({spot, 4}, {{station + 0.001, spot.offset}, 0});
        scene.Draw();
        const f32 nearness = f32(Depths({256, 256, 1, 1})[0]) / 0xFFFFFF;
        EXPECT_NEAR(scene.view->camera.nearClip / nearness, 4, 0.025f) << station;
    }
}

TEST_F(AshdenePark, AWetRoadIsDarkerAndTheGrassIsNot) {
    constexpr PixelRectangle verge{0, 300, 40, 10};
    scene.Look({{1180, -5}, 1.2}, {{1240, -5}, 1.2});
    const f32 dryRoad = Brightness(roadAhead), dryGrass = Brightness(verge);
    scene.weather.wetlevel = 1;
    EXPECT_NEAR(Brightness(roadAhead) / dryRoad, 0.66f, 0.08f);
    EXPECT_EQ(Brightness(verge), dryGrass);
}

TEST_F(AshdenePark, CloudsDarkenTheGrassAndTakeTheTreesShadowsOffTheRoad) {
    constexpr PixelRectangle verge{0, 300, 40, 10}, shadow{180, 300, 60, 12}, besideIt{60, 420, 60, 40};
    const f64 wood = 300 + scene.circuit.line().length() * 3 / 8;
    const auto lookAtWood = [&] { scene.Look({{wood, 1}, 1.6}, {{wood + 60, 0}, 1.5}); };
    const auto lookAtGrass = [&] { scene.Look({{1180, -5}, 1.2}, {{1240, -5}, 1.2}); };
    lookAtWood();
    EXPECT_LT(Brightness(shadow) / Brightness(besideIt), 0.7f);
    lookAtGrass();
    const f32 sunnyGrass = Brightness(verge);

    scene.weather.cloudcolourlevel = 1;
    EXPECT_NEAR(Brightness(verge) / sunnyGrass, 0.64f, 0.06f);
    lookAtWood();
    EXPECT_GT(Brightness(shadow) / Brightness(besideIt), 0.8f);
}

TEST_F(AshdenePark, TheRoadGlintsOnlyTowardsTheSun) {
    const auto glintAt = [&](f64 station) {
        LookAlongRoad(station);
        SpecularHighlights* const highlights = std::exchange(SpecularHighlights::current, nullptr);
        const f32 matt = Brightness(roadAhead);
        SpecularHighlights::current = highlights;
        return Brightness(roadAhead) - matt;
    };
    EXPECT_GT(glintAt(3300), 15);
    EXPECT_LT(glintAt(1200), 1);
}

TEST_F(AshdenePark, AnOrdinarySurfaceAmongTheHighlightsLooksAsAnywhereElse) {
    const std::unique_ptr<Input> stream = Input::open("tracks/ashdene/ash.trd");
    std::string bytes(size_t(stream->remaining()), 0);
    stream->read(bytes.data(), int(bytes.size()));
    LandscapeFile file;
    ASSERT_TRUE(SmallLandscape::read(bytes, file));
    const LandscapeFile::Range list = file.lists[LL_RoadHighlights];
    for (size_t i = list.first; i < list.end; i++) {
        const std::string record(reinterpret_cast<const char*>(&file.drawRecords[i]),
                                 offsetof(LandscapeDrawRecord, texture));
        bytes.at(bytes.find(record)) = LandscapeDrawRecord::Textured;
    }

    LookAlongRoad(1200);
    const f32 usual = Brightness(roadAhead);
    const TextFiles files{{"odd.trd", bytes}};
    scene.landscape = Landscape::CreateForTrack("odd", false);
    EXPECT_NEAR(Brightness(roadAhead), usual, 5);
}

TEST_F(AshdenePark, WithoutLifeTheSeatsAreEmptyAndTheScreensBlack) {
    scene.Look({{166, 0}, 5}, {{166, -25}, 5});
    const v4f crowded = meanColour(scene.Picture(), middle);
    Landscape::SetDrawMode(Landscape::bareMode);
    const v4f seats = meanColour(scene.Picture(), middle);
    EXPECT_GT(crowded.x, seats.x + 20);

    scene.Look({{1600, -20}, 7}, {{1600, -36}, 7});
    EXPECT_LT(Brightness(middle), 3);
    Landscape::SetDrawMode(Landscape::livelyMode);
    const platform::testing::Frame frame = scene.Picture();
    const v4f sky = meanColour(frame, {135, 155, 12, 8}),
              ground = meanColour(frame, {135, 350, 12, 8});  // on the screen
    EXPECT_GT(sky.z, ground.z + 60);
}

TEST_F(AshdenePark, HandsOverSpotsForFlaresOnlyNearTheCamera) {
    CrowdFlares flares(false);
    flares.Unregister();  // or it would use the spots up
    LookAlongRoad(100);
    int spots = 0;
    for (int frame = 0; frame < 12; frame++) {
        scene.Draw();
        spots += flares.source != nullptr;
        EXPECT_TRUE(!flares.source ||
                    length(flares.source->corners[0] - scene.view->camera.transform.r3) < 215);
    }
    EXPECT_GT(spots, 0);
    LookAlongRoad(2250);
    scene.Draw();
    EXPECT_EQ(flares.source, nullptr);
    CrowdFlares::current = nullptr;
}

TEST_F(AshdenePark, CarsMirrorTheBridgeAboveThemButNotTheOpenLand) {
    RenderLayers::records[RL_Background].renderEnabled = 0;
    scene.view->environmentMap = 1;
    const auto overhead = [&](f64 station) {
        scene.Look({{station, 0}, 1}, {{station + 0.01, 0}, 9});
        return Brightness(middle);
    };
    EXPECT_GT(overhead(2852), 5);
    EXPECT_EQ(overhead(3000), 0);
    RenderLayers::records[RL_Background].renderEnabled = 1;
}

TEST_F(AshdenePark, AFrameAllocatesNothing) {
    LookAlongRoad(100);
    scene.Draw();
    const u64 before = Memory::GetAllocationCount();
    LookAlongRoad(2000);
    scene.Draw();
    EXPECT_EQ(Memory::GetAllocationCount(), before);
}

TEST_F(AshdenePark, AMissingOrDamagedFileGetsOneLineAndLeavesTheModeAtZero) {
    scene.landscape.reset();
    const InputMemSource damaged("tracks/ashdene/ash_arc.trd", "junk", 4, "test");
    EXPECT_EQ(printed([] { EXPECT_FALSE(Landscape::CreateForTrack("nowhere", true)); }),
              "nowhere.trd is missing: it gives no landscape\n");
    Landscape::SetDrawMode(Landscape::livelyMode);
    EXPECT_EQ(Landscape::GetDrawMode(), 0);

    EXPECT_EQ(printed([] { EXPECT_TRUE(Landscape::CreateForTrack("tracks/ashdene/ash", true)); }),
              "tracks/ashdene/ash_arc.trd is damaged: it gives no landscape\n");
}

}  // namespace
}  // namespace corvanta
