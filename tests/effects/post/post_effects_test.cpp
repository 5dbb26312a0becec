#include "core/published.h"
#include "effects/post/haze_source.h"
#include "effects/weather/weather_haze.h"
#include "effects/weather/weather_layer.h"
#include "tests/support/drawing_fixture.h"

namespace corvanta {

namespace {

class PostEffects : public DrawingTest {
protected:
    // A white wall over the columns from `left` to `right`, as shares of half the picture.
    void drawWall(f32 left, f32 right, f32 distance) {
        std::vector<MeshCorner> corners;
        for (const f32 x : {left, right})
            for (const f32 y : {-1.0f, 1.0f})
                corners.push_back(
                    {.position = {x * distance, y * distance, distance, 1}, .colour = white | opaque});
        drawPlain(keep(stripPacket(corners)));
    }

    PostEffectSettings settings;
};

TEST_F(PostEffects, EachPixelIsFoggedOnceByTheFarthestPlaneBeforeIt) {
    drawWall(-1, -0.5f, 15);
    drawWall(-0.5f, 0, 55);
    drawWall(0, 0.5f, 500);
    settings.SetFog({.enabled = 1, .density = 1, .colour = 0});
    ScreenPostEffects().Render(view->viewport, settings);
    const Shot shot = shoot();
    EXPECT_EQ(shot.at(60, 100), white);
    EXPECT_NEAR(shot.at(200, 100) & 255, 255 * (128 - 56) / 128, 1);
    EXPECT_NEAR(shot.at(300, 100) & 255, 255 * (128 - 112) / 128, 1);
}

TEST_F(PostEffects, FogOfUnreasonableNumbersDoesNoHarm) {
    ScreenPostEffects effects;
    for (const DistanceFog& fog : {DistanceFog{1, 0, 0, 1, 0, 100000}, DistanceFog{1, NAN, -5, NAN, 0, 9},
                                   DistanceFog{1, 10, 100, 1e30f, 0, -3}}) {
        settings.SetFog(fog);
        effects.Render(view->viewport, settings);
        EXPECT_TRUE(shoot().isBlack());
    }
}

TEST_F(PostEffects, ThePaletteIsSharpAtTheFocusAndSoftBeforeAndBehindIt) {
    const auto palette = ScreenPostEffects::BuildDepthPalette(view->camera, {1, 24, 10});
    EXPECT_EQ(palette[10], 0);  // 24 m, with the near plane at 1 m
    EXPECT_EQ(palette[1], 96);
    EXPECT_NEAR(palette[127], 22 * 22 / 10, 1);
}

TEST_F(PostEffects, ABandOfHazeRisesFromItsSourceWhileThatIsSeenAndWarm) {
    HazeSource source;
    source.position = {0, 0, 8, 1};
    source.halfWidth = 2;
    const ScreenArea area = source.BandIn(view->viewport)->area;
    expectAbout({area.left, area.top, area.right, area.bottom}, {192, 224, 320, 256});
    source.intensity = 0.003f;
    EXPECT_FALSE(source.BandIn(view->viewport));
    source.intensity = 1;
    source.position.z = -8;
    EXPECT_FALSE(source.BandIn(view->viewport));
}

TEST(WeatherFog, ThickensAndClearsByASmallStepInEachPicture) {
    Published<WeatherState> weather;
    WeatherHazeSettings settings;
    const auto after = [&](int pictures) {
        while (--pictures > 0)
            settings.GetFog();
        return settings.GetFog();
    };
    EXPECT_FALSE(after(3).enabled);
    EXPECT_TRUE(after(1).enabled);
    EXPECT_FLOAT_EQ(after(63).density, 0.2f);
    weather.israining = weather.iswet = 1;
    weather.cloudlevel = 1;
    EXPECT_FLOAT_EQ(after(200).density, 0.634f);
    weather.israining = 0;
    EXPECT_FLOAT_EQ(after(1).density, 0.631f);
}

using LensDrops = DrawingTest;

TEST_F(LensDrops, GatherUpToTheRainsShareAndFadeWhenItHasStopped) {
    WeatherLayer lens(2, 0);
    lens.dropLevel = lens.sprayLevel = 0;  // they move unseen
    const auto pass = [&](int frames) {
        while (frames-- > 0)
            lens.Render(&*view);
    };
    lens.SetRain(true, 0.5f);
    pass(6);
    EXPECT_EQ(lens.smallDrops.Drawn().size(), 10u);
    pass(100);
    EXPECT_EQ(lens.smallDrops.Drawn().size(), 40u);
    EXPECT_EQ(lens.largeDrops.Drawn().size(), 12u);
    EXPECT_TRUE(lens.sprayDrops.Drawn().empty());

    lens.SetRain(false, 0.5f);
    lens.AddSpray(1000);
    pass(2);
    EXPECT_EQ(lens.sprayDrops.Drawn().size(), 25u);
    pass(600);
    EXPECT_TRUE(lens.smallDrops.Drawn().empty() && lens.largeDrops.Drawn().empty() &&
                lens.sprayDrops.Drawn().empty());
}

TEST_F(LensDrops, SpreadOutwardsWithSpeed) {
    const auto spreadAt = [](f32 speed) {
        RainEmitter drops({100, 100, {600, 600}, {64, 64}, {2, 2}, true, 0});
        drops.enabled = true;
        drops.target = 100;
        for (int frame = 0; frame < 100; frame++)
            drops.Update({512, 512, speed}, 1);
        f32 sum = 0;
        for (const LensDrop& drop : drops.Drawn())
            sum += std::abs(drop.x);
        return sum / f32(drops.Drawn().size());
    };
    EXPECT_GT(spreadAt(4), spreadAt(0) + 40);
}

}  // namespace

}  // namespace corvanta
