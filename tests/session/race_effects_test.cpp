#include <gtest/gtest.h>

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "cars/effects/car_effects.h"
#include "core/memory/memory.h"
#include "effects/screen_image.h"
#include "effects/weather/weather_layer.h"
#include "game/current_game.h"
#include "physics/car/car_ground.h"
#include "scenery/weather_effects.h"
#include "tests/support/filmed_race.h"
#include "view/scene_context.h"

namespace corvanta {

namespace {

using namespace sample_game;
using platform::testing::Frame;

constexpr int framesToTheStart = 380;

// Counts the pixels of a rectangle that `is` is true for.
template <class Is>
int countPixels(const Frame& frame, u32 left, u32 top, u32 right, u32 bottom, Is is) {
    int count = 0;
    for (u32 y = top; y < bottom; y++)
        for (u32 x = left; x < right; x++)
            count += is(int(frame.at(x, y) & 255), int(frame.at(x, y) >> 8 & 255),
                        int(frame.at(x, y) >> 16 & 255));
    return count;
}

// The pixels that differ between two pictures of the same moment, taken before and after a change.
struct Difference {
    template <class Change>
    Difference(FilmedRace& race, Change change) {
        race.mode.Pause();
        const Frame with = race.Shoot();
        change();
        const Frame without = race.Shoot();
        race.mode.Resume();
        for (size_t i = 0; i < with.pixels.size(); i++) {
            constexpr u32 insetSide = 160;  // the start lamps in this corner come nearer even in a pause
            if (i % with.width < insetSide && i / with.width < insetSide)
                continue;
            const auto channel = [i](const Frame& frame, int c) {
                return int(frame.pixels[i] >> 8 * c & 255);
            };
            if (std::abs(channel(with, 0) - channel(without, 0)) +
                    std::abs(channel(with, 1) - channel(without, 1)) <
                20)
                continue;
            count++;
            red += channel(with, 0);
            green += channel(with, 1);
            blue += channel(with, 2);
            gain += channel(with, 1) - channel(without, 1);
        }
        for (int* mean : {&red, &green, &blue, &gain})
            *mean /= std::max(count, 1);
    }

    int count = 0;
    int red = 0, green = 0, blue = 0;  // their mean colour before the change
    int gain = 0;                      // how much more green they had than afterwards
};

Difference particlesIn(FilmedRace& race) {
    return {race, [] { GParticleManager::current->SetAllSystemsState(PS_Idle); }};
}

Difference marksIn(FilmedRace& race) {
    return {race, [] { SkidMarkManager::current->Reset(); }};
}

size_t particlesOf(std::string_view group) {
    size_t count = 0;
    for (const ParticleSystem& system : GParticleManager::current->Systems())
        if (system.IsActive() && std::string_view(system.Desc().name).find(group) != std::string_view::npos)
            count += system.Particles().size();
    return count;
}

void driveOnto(FilmedRace& race, SurfaceKind kind) {
    for (int frame = 0; frame < 1500 && surfaceKind(race.Car().dynamics->surface[2]) != kind; frame++)
        Frames(1);
}

TEST(RaceEffects, LockedWheelsSmokeAndLeaveBlackMarks) {
    FilmedRace race(FilmedRace::Kind::Alone);
    Act("pad0 press cross");
    Frames(framesToTheStart + 200);
    Act("pad0 release cross");
    Act("pad0 press square");
    race.Look(v4f{1, 4, 7}, {0, 0, -10});
    Frames(60);
    const Difference smoke = particlesIn(race);
    EXPECT_GT(smoke.count, 2000);
    EXPECT_GT(smoke.gain, 20);
    EXPECT_GT(smoke.blue, smoke.red);
    Frames(2);
    const Difference marks = marksIn(race);
    EXPECT_GT(marks.count, 500);
    EXPECT_LT(marks.gain, -20);
}

TEST(RaceEffects, GrassFliesGreenAndGravelRaisesSandyDust) {
    FilmedRace race(FilmedRace::Kind::Alone);
    race.Look(v4f{0, 2, -8}, {0, 0.5f, 0});
    Act("pad0 press cross");
    driveOnto(race, OnGravel);  // straight on at the first bend
    Frames(15);
    EXPECT_GT(particlesOf("Gravel_Chunks"), 20u);
    const Difference dust = particlesIn(race);
    EXPECT_GT(dust.count, 2000);
    EXPECT_GT(dust.red, dust.blue + 15);

    race.mode.Restart();
    Frames(framesToTheStart + 150);
    Act("pad0 press left");
    driveOnto(race, OnGrass);
    Act("pad0 release left");
    Frames(8);
    EXPECT_GT(particlesOf("Grass_Chunks"), 10u);
    const Difference tracks = marksIn(race);
    EXPECT_GT(tracks.count, 100);
    EXPECT_GT(tracks.red, tracks.blue + 15);
}

TEST(RaceEffects, HazeBuildsUpOverTheDryGridAndNobodySprays) {
    FilmedRace race(FilmedRace::Kind::Dry);
    const auto darkInTheDistance = [&] {
        return countPixels(race.Shoot(), 150, 150, 362, 235,
                           [](int r, int g, int b) { return r + g + b < 130; });
    };
    const int atFirst = darkInTheDistance();
    Frames(70);
    EXPECT_LT(darkInTheDistance(), atFirst * 3 / 4);
    Frames(framesToTheStart + 100);
    EXPECT_EQ(particlesOf("Water"), 0u);
}

TEST(RaceEffects, RainMovesOverStandingCarsAndMovingOnesSpray) {
    FilmedRace race(FilmedRace::Kind::Wet);
    Frames(250);
    const Frame first = race.Shoot(), second = race.Shoot();
    int changed = 0;
    for (u32 x = 180; x < 330; x++)
        for (u32 y = 50; y < 110; y++)  // rows of the sky
            changed += std::abs(int(first.at(x, y) & 255) - int(second.at(x, y) & 255)) > 5;
    EXPECT_GT(changed, 500);
    EXPECT_EQ(particlesOf("Water"), 0u);

    Frames(300);
    const u64 allocations = Memory::GetAllocationCount();
    f32 deepestSpray = 0;
    for (int frame = 0; frame < 300; frame++) {
        Frames(1);
        deepestSpray = std::max(deepestSpray, WeatherEffects::current->sprayLevel);
    }
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
    EXPECT_GT(deepestSpray, 0);
    EXPECT_GT(GParticleManager::current->FreeParticleCount(), 0);
    race.Look(v4f{0, 2, -10}, {0, 0.5f, 0});
    Frames(1);
    const Difference spray = particlesIn(race);
    EXPECT_GT(spray.count, 10000);
    EXPECT_GT(spray.gain, 15);
}

TEST(RaceEffects, APauseUsesNothingUpAndARestartGivesAllBack) {
    FilmedRace race(FilmedRace::Kind::Wet);
    Frames(framesToTheStart + 200);
    race.mode.Pause();
    Frames(2);
    const int freeParticles = GParticleManager::current->FreeParticleCount();
    Frames(600);
    EXPECT_EQ(GParticleManager::current->FreeParticleCount(), freeParticles);
    EXPECT_GT(particlesIn(race).count, 2000);  // they are still drawn

    Frames(50);
    race.mode.Restart();
    Frames(3);
    EXPECT_EQ(particlesOf("Car"), 0u);
    EXPECT_GE(GParticleManager::current->FreeSystemCount(), 49);  // the crowd keeps its flare
    EXPECT_EQ(SkidMarkManager::current->FreeTrailCount(), SkidMarkManager::trailCount);
    EXPECT_EQ(SkidMarkManager::current->FreeBlockCount(), SkidMarkManager::blockCount);
}

TEST(RaceEffects, AReplayBeginsWithoutParticlesAndMarks) {
    FilmedRace race(FilmedRace::Kind::Wet);
    Frames(framesToTheStart + 200);
    ASSERT_GT(particlesOf("Car"), 0u);
    ASSERT_LT(SkidMarkManager::current->FreeTrailCount(), SkidMarkManager::trailCount);
    race.mode.HandleEvent(ModeEvent::Replay);
    Frames(3);
    ASSERT_FALSE(race.mode.IsLive());
    EXPECT_EQ(particlesOf("Car"), 0u);
    EXPECT_EQ(SkidMarkManager::current->FreeTrailCount(), SkidMarkManager::trailCount);
}

TEST(RaceEffects, TenWetMinutesWithTwoViewsLoseNothingFromThePools) {
    Start();
    Act("pad1 plug analogue");
    ASSERT_EQ(Script(R"(secondPlayer() game.entrantcount(4) game.lapcount(12) game.climate(game.heavyrain)
        for player = 2, 1, -1 do
            game.playercurrent(player)
            game.grid(player, game.playerdriver(), game.playerteam())
        end)"),
              "");
    Server& mode = Create(GameKind::Custom2P);
    const int systems = GParticleManager::current->FreeSystemCount();
    const auto goOn = [&] {
        for (const int player : {0, 1})
            mode.DriverAt(player)->HandCarToAI();
        Frames(1);
        Steps(4);
    };
    for (int tenth = 0; tenth < 6000; tenth++)
        goOn();
    mode.Restart();
    for (int tenth = 0; tenth < 500; tenth++)  // the cars are still together, and see each other's spray
        goOn();
    ASSERT_GT(particlesOf("Water"), 0u);
    mode.Restart();
    Frames(3);
    EXPECT_EQ(GParticleManager::current->FreeSystemCount(), systems);
    EXPECT_EQ(SkidMarkManager::current->FreeTrailCount(), SkidMarkManager::trailCount);
    EXPECT_EQ(SkidMarkManager::current->FreeBlockCount(), SkidMarkManager::blockCount);
    DestroyCurrentGame();
}

TEST(RaceEffects, DiscsGlowOrangeUnderHardBraking) {
    FilmedRace race(FilmedRace::Kind::Dry);
    race.Look(v4f{-2.5f, 0.5f, 1.7f}, {0, 0.3f, 1.7f});
    const auto orangeInTheWheel = [&] {
        return countPixels(race.Shoot(), 200, 330, 312, 440,
                           [](int r, int g, int b) { return r > 170 && g < r * 2 / 3 && b < 60; });
    };
    const int cold = orangeInTheWheel();
    for (int step = 0; step < 10000 && race.Car().dynamics->brakeTemperature[0] < 850; step++)
        Steps(1);
    EXPECT_GT(orangeInTheWheel(), cold + 1000);
}

TEST(RaceEffects, ABlownEngineSmokesAndBurnsAndAMarkedCarShowsItsSymbolAndLabel) {
    FilmedRace race(FilmedRace::Kind::Dry);
    race.Look(v4f{0, 2, -12}, {0, 1.5f, 10});
    CarModel& ahead = *race.Car().GetCarAhead();
    race.mode.World().GetCar(ahead.logic->carNumber)->state.markerKind = 0;
    ahead.visual->effects->idSymbol.SetLabel("Strau\xDF");
    EXPECT_TRUE(ahead.visual->effects->idSymbol.label.equalsExact("STRAUSS"));
    Frames(100);
    EXPECT_GT(Difference(race, [&] { ahead.visual->effects->idSymbol.SetLabel(""); }).count, 200);
    const Difference symbol(race, [&] { ahead.visual->effects->idSymbol.active = false; });
    EXPECT_GT(symbol.count, 200);
    EXPECT_GT(symbol.red, symbol.blue + 60);

    race.Logic().dynamics.ApplyFailure(EngineFailure);
    Frames(30);
    EXPECT_GT(particlesOf("BlowoutSmoke"), 10u);
    Frames(150);
    const Difference flames = particlesIn(race);
    EXPECT_GT(flames.count, 300);
    EXPECT_GT(flames.red, flames.blue + 50);
}

TEST(RaceEffects, ThePaintMirrorsTheBridgeWhileTheCarIsUnderIt) {
    FilmedRace race(FilmedRace::Kind::Dry);
    race.Look(v4f{0, 0.42f, 1.35f}, v4f{0, 0.15f, 9});  // hides the wheel, whose display uses this memory
    const auto blueOverhead = [&] {
        race.Shoot();
        const auto texels = platform::testing::framePixels(g_screenImageBlock->start / gs::blockBytes, 2,
                                                           gs::CT16, {24, 62, 80, 4});
        u32 blue = 0;
        for (const u32 texel : texels)
            blue += texel >> 10 & 31;
        return blue;
    };
    const u32 ofSky = blueOverhead();
    for (int step = 0; step < 5000 && !race.Car().logic->sheltered; step++)
        Steps(1);
    Steps(3);
    EXPECT_GT(blueOverhead(), 2 * ofSky) << "its beams are lighter than the mirrored blue";
}

TEST(RaceEffects, AChangeOfTheForecastBringsRainOntoTheLens) {
    FilmedRace race(FilmedRace::Kind::Dry);
    Frames(100);
    const WeatherLayer& lens = *WeatherEffects::current->LayerOf(0);
    EXPECT_TRUE(lens.smallDrops.Drawn().empty());
    Weather& weather = race.mode.World().weather;
    weather.stepCount = 2;
    weather.forecast[1] = HeavyRain;
    weather.SetForecastStep(1, true);
    Frames(160);
    EXPECT_GT(lens.smallDrops.Drawn().size(), 100u);
    EXPECT_GT(SceneContext::current->GetView(0).weather->GetFog().density, 0.5f);
}

}  // namespace

}  // namespace corvanta
