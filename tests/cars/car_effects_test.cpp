#include "cars/effects/car_effects.h"

#include "cars/car_visual.h"
#include "cars/effects/car_effects_budget.h"
#include "cars/effects/skid_layers.h"
#include "effects/particles/particle_layer.h"
#include "tests/cars/car_field_test.h"

namespace corvanta {

namespace {

class CarEffectsTest : public CarFieldTest {
protected:
    void pass(int frames) {
        while (frames-- > 0) {
            field.layers.frameContext.time += 0.02f;
            field.Update();
        }
    }

    // Lays a mark along z, a metre in each frame.
    void skid(std::span<SkidMarker> markers, int frames, int group = 1) {
        SkidMarkManager& marks = *SkidMarkManager::current;
        while (frames-- > 0) {
            marks.BeginFrame(now += 0.02f);
            for (SkidMarker& marker : markers)
                marker.Add({0, 0.1f, now * 50, 1}, group);
            marks.Update();
        }
    }

    CarField field;
    SkidLayers skids;
    f32 now = 0;
};

TEST_F(CarEffectsTest, AWheelThrowsUpWhatItRunsOn) {
    constexpr struct {
        const char* name;
        i32 surface;
        f32 speed, slip, wet;
        bool sheltered;
        const char* cloud;
        bool dryMark, wetMark;
    } cases[] = {
        {"rolling", 1, 50, 0.1f, 0, false, "", false, false},
        {"locked", 8, 50, 0.5f, 0, false, "CarSurface/Skid_Cloud", true, false},
        {"on a kerb", 9, 50, 0.5f, 1, false, "", false, false},
        {"grass", 17, 3, 0, 0, false, "CarSurface/Grass_Cloud", true, false},
        {"bare earth", 18, 3, 0.5f, 0, false, "CarSurface/Gravel_Cloud", false, false},
        {"gravel", 32, 3, 0.5f, 0, false, "CarSurface/Gravel_Cloud", false, false},
        {"standing in gravel", 32, 2, 0, 0, false, "", false, false},
        {"wet", 1, 11, 0, 0.2f, false, "CarSurface/Water_Cloud", false, true},
        {"wet and slow", 1, 10, 0, 1, false, "", false, false},
        {"under a bridge", 1, 50, 0, 1, true, "", false, false},
    };
    Published<WeatherState> weather;
    ParticleLayer particles;
    StandingCar& car = *field.Add("corrin", {});
    car.model->visual->effectsEnabled = true;
    car.dynamics.contactBits = groundedBits(2);
    car.dynamics.water = 100;
    for (const auto& row : cases) {
        car.dynamics.surface[2] = row.surface;
        car.dynamics.speed = row.speed;
        car.dynamics.tyreSlip[2] = row.slip;
        car.logic.sheltered = row.sheltered;
        weather.wetlevel = row.wet;
        pass(3);
        std::string cloud;
        for (const ParticleSystem& system : GParticleManager::current->Systems())
            if (system.GetState() == PS_Running && std::string(system.Desc().name).ends_with("Cloud"))
                cloud += system.Desc().name;
        const CarWheelEffects& wheel = *car.model->visual->effects->wheels[2];
        EXPECT_EQ(cloud, row.cloud) << row.name;
        EXPECT_EQ(wheel.dryTrail.IsActive(), row.dryMark) << row.name;
        EXPECT_EQ(wheel.wetTrail.IsActive(), row.wetMark) << row.name;
    }
}

TEST_F(CarEffectsTest, BrakesGlowByTheirHeatAndTheRearLightFlashesOnlyWhileAskedFor) {
    CarLightEffects lights(1);
    StandingCar& car = *field.Add("corrin", {});
    car.dynamics.brakeTemperature[0] = 200;
    car.dynamics.brakeTemperature[1] = 850;
    car.logic.status = CarStatus::RearLightFast;
    const f32& light = car.model->parts[CarModel::Body].instance.rearLight;
    pass(45);
    EXPECT_EQ(car.model->visual->effects->wheels[0]->brakeGlow.intensity, 0);
    EXPECT_EQ(car.model->visual->effects->wheels[1]->brakeGlow.intensity, 0.5f);
    EXPECT_EQ(light, 1);
    pass(10);
    EXPECT_EQ(light, 0);
    pass(50);
    EXPECT_EQ(light, 1);
    car.logic.status = 0;
    pass(1);
    EXPECT_EQ(light, 0);

    EXPECT_EQ(lights.brakeGlows.size(), 4u);
    car.model->visual.reset();
    EXPECT_EQ(lights.brakeGlows.size() + lights.tailLights.size() + lights.vortexStreams.size(), 0u);
    EXPECT_EQ(HazeSources().size() + IdSymbols::Instance().slots.size(), 0u);
}

TEST_F(CarEffectsTest, AVortexNeedsSpeedAndEndsTwoSecondsAfterIt) {
    VortexStream vortex({}, 1);
    vortex.Feed({}, {.speed = 10});
    EXPECT_FALSE(vortex.active);
    vortex.Feed({}, {.speed = 90, .skidding = true, .rainLevel = 2});
    EXPECT_EQ(vortex.Opacity(10), 13);
    EXPECT_EQ(vortex.Opacity(60), 3);
    for (int frame = 0; frame < 100; frame++) {
        EXPECT_TRUE(vortex.active);
        vortex.Feed({}, {});
    }
    EXPECT_FALSE(vortex.active);
}

TEST_F(CarEffectsTest, TheThreeNearestCarsThatAreSeenGetTheEffects) {
    std::vector<CarModel*> cars;
    for (const f32 z : {40.0f, -8.0f, 10.0f, 30.0f, 20.0f})
        cars.push_back(field.Add("corrin", {0, 0, z})->model);
    const CarEffectsBudget budget(cars, field.views);
    field.Look({0, 1, 0}, {0, 1, 10});
    pass(1);
    std::string enabled;
    for (const CarModel* car : cars)
        enabled += car->visual->effectsEnabled ? 'x' : '.';
    EXPECT_EQ(enabled, "..xxx");
}

TEST_F(CarEffectsTest, OnASplitScreenTheNearestCarsOfBothViewsGetTheEffects) {
    std::vector<CarModel*> cars;
    for (const f32 z : {10.0f, 20.0f, 30.0f, 310.0f, 320.0f})
        cars.push_back(field.Add("corrin", {0, 0, z})->model);
    field.views.push_back(std::make_unique<SceneView>("second"));
    field.views[1]->camera.SetLens({.r3 = {0, 1, 300, 1}}, false, Camera::ordinaryFov);
    field.Look({0, 1, 0}, {0, 1, 10});
    const CarEffectsBudget budget(cars, field.views);
    pass(1);
    std::string enabled;
    for (const CarModel* car : cars)
        enabled += car->visual->effectsEnabled ? 'x' : '.';
    EXPECT_EQ(enabled, "xx.x.");
}

TEST_F(CarEffectsTest, CarsThatAreHiddenUseUpNoEffects) {
    std::vector<CarModel*> cars;
    for (const f32 z : {5.0f, 7.0f, 10.0f, 30.0f, 20.0f}) {
        StandingCar& car = *field.Add("corrin", {0, 0, z});
        car.logic.solid = z > 7;
        cars.push_back(car.model);
    }
    const CarEffectsBudget budget(cars, field.views);
    field.Look({0, 1, 0}, {0, 1, 10});
    field.Frame();
    pass(1);
    std::string enabled;
    for (const CarModel* car : cars)
        enabled += car->visual->effectsEnabled ? 'x' : '.';
    EXPECT_EQ(enabled, "..xxx");
}

TEST_F(CarEffectsTest, SprayIsThereInTheFirstPictureAfterACut) {
    Published<WeatherState> weather;
    weather.wetlevel = 1;
    ParticleLayer particles;
    std::vector<CarModel*> cars;
    for (const f32 place : {0, 10, 20, 500, 510, 520}) {
        StandingCar& car = *field.Add("corrin", {place, 0, 0});
        car.dynamics.speed = 60;
        car.body.velocity = {0, 0, 60, 0};
        car.dynamics.water = 100;
        std::ranges::fill(car.dynamics.surface, 1);
        cars.push_back(car.model);
    }
    const CarEffectsBudget budget(cars, field.views);
    const auto sprayAt = [](f32 from, f32 to) {
        int count = 0;
        for (const ParticleSystem& system : GParticleManager::current->Systems())
            if (system.IsActive())
                count += int(std::ranges::count_if(system.Particles(), [=](const Particle* particle) {
                    return particle->position.x > from && particle->position.x < to;
                }));
        return count;
    };
    field.Look({10, 2, 30}, {10, 0, 0});
    pass(100);
    const int before = sprayAt(-100, 100);
    EXPECT_GT(before, 200);
    field.Look({510, 2, 30}, {510, 0, 0});
    pass(1);
    EXPECT_EQ(sprayAt(-100, 100), 0);
    EXPECT_NEAR(sprayAt(400, 600), before, before * 0.2f);
}

TEST_F(CarEffectsTest, LongMarksOfManyWheelsNeverBreakAndTheOldestMakeRoom) {
    std::array<SkidMarker, 8> markers;
    for (int frame = 0; frame < 2000; frame++) {
        skid(markers, 1);
        ASSERT_TRUE(std::ranges::all_of(markers, &SkidMarker::IsActive)) << frame;
    }
    EXPECT_GT(SkidMarkManager::current->FinishedTrails().front()->creationTime, now - 6);
    skids.Reset();
    EXPECT_EQ(SkidMarkManager::current->FreeTrailCount(), SkidMarkManager::trailCount);
    EXPECT_EQ(SkidMarkManager::current->FreeBlockCount(), SkidMarkManager::blockCount);
}

TEST_F(CarEffectsTest, MarksEndWithTheirSurfaceOrALeapAndGoWhenTheTimeGoesBack) {
    std::array<SkidMarker, 1> marker;
    const auto& finished = SkidMarkManager::current->FinishedTrails();
    skid(marker, 10);
    skid(marker, 10, 3);
    skid(marker, 10, SkidMarker::water);
    skid(marker, 10);
    now += 0.6f;
    skid(marker, 1);
    ASSERT_EQ(finished.size(), 3u);  // the wet one has dried
    EXPECT_EQ(finished[1]->kind, SkidKind::Grass);

    now = 0.3f;
    skid({}, 1);
    EXPECT_EQ(finished.size(), 2u);
    EXPECT_FALSE(marker[0].IsActive());
    EXPECT_EQ(SkidMarkManager::current->FreeTrailCount(), SkidMarkManager::trailCount - 2);
}

}  // namespace

}  // namespace corvanta
