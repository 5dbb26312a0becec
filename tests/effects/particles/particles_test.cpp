#include <cmath>
#include <deque>

#include "core/streams/memory_streams.h"
#include "effects/particles/effect_kinds.h"
#include "platform/kernel.h"
#include "tests/support/console.h"
#include "tests/support/drawing_fixture.h"

namespace corvanta {

namespace {

using Emission = ParticleSystemDesc::Emission;

// A manager whose groups are files in memory.
class Particles : public DrawingTest {
protected:
    Particles() {
        group.lifetime = {1, 0, 0};
        group.speed = {1, 0, 0};
        group.gravityScale = 0;
        manager->Update(now);
    }

    void provide(const std::string& name) {
        const std::string& bytes = contents.emplace_back(group.FileBytes());
        files.emplace_back(contents.emplace_back("particles/configs/" + name + ".pb").c_str(), bytes.data(),
                           int(bytes.size()), "disc");
    }
    ParticleSystem& start() {
        ParticleSystem& system = *manager->AllocSystem();
        system.Setup(group);
        system.SetState(PS_Running);
        return system;
    }
    void pass(int frames, f32 seconds = 0.0625f) {
        for (int i = 0; i < frames; i++)
            manager->Update(now += seconds);
    }
    int liveParticles() const {
        size_t count = 0;
        for (const ParticleSystem& system : manager->Systems())
            count += system.IsActive() ? system.Particles().size() : 0;
        return int(count);
    }

    ParticleSystemDesc group;
    std::optional<GParticleManager> manager{std::in_place};
    f32 now = 0;

private:
    std::deque<std::string> contents;
    std::deque<InputMemSource> files;
};

TEST_F(Particles, EachKindOfEmissionGivesItsNumberInTenFrames) {
    constexpr struct {
        const char* name;
        Emission mode;
        f32 rate, multiplier, duration, frameTime;
        int expected;
    } cases[] = {
        {"fractions are dropped", Emission::Continuous, 10, 1, 0, 0.0625f, 4},
        {"thinned in whole numbers", Emission::Continuous, 48, 0.5f, 0, 0.0625f, 9},
        {"one burst", Emission::Burst, 20, 0.5f, 0, 0.0625f, 10},
        {"timed, with a falling rate", Emission::Timed, 64, 1, 0.25f, 0.0625f, 2 + 1},
        {"timed without duration", Emission::Timed, 64, 1, 0, 0.0625f, 0},
        {"the pool is the limit", Emission::Continuous, 1e30f, 1, 0, 0.0625f, 500},
        {"no number", Emission::Continuous, NAN, 1, 0, 0.0625f, 0},
        {"unknown mode", Emission(3), 100, 1, 0, 0.0625f, 0},
        {"leaps of time", Emission::Continuous, 100, 1, 0, 0.6f, 0},
    };
    for (const auto& row : cases) {
        manager.emplace().Update(now = 0);
        group.emissionMode = row.mode;
        group.startRate = row.rate;
        group.duration = row.duration;
        start().spawner.rateMultiplier = row.multiplier;
        pass(10, row.frameTime);
        EXPECT_EQ(liveParticles(), row.expected) << row.name;
    }
}

TEST_F(Particles, OneFallsGrowsFadesAndGoesBackToThePool) {
    group.emissionMode = Emission::Burst;
    group.startRate = group.gravityScale = 1;
    group.startScale = {1, 0, 0};
    group.endScale = {3, 0, 0};
    group.scaleTime = {0.25f, 0, 0};
    group.colourKeyC.base.w = 0;
    ParticleSystem& system = start();
    system.emitterMatrix.r3 = {5, 0, 0, 1};
    system.spawner.inheritedVelocity = {0, 0, 4};
    pass(9);
    const Particle& particle = *system.Particles()[0];
    EXPECT_EQ(particle.position.x, 5);
    EXPECT_FLOAT_EQ(particle.position.z, 2);
    EXPECT_NEAR(particle.velocity.y, 1 - 4.9f, 0.001f);
    EXPECT_EQ(particle.scale, 3);
    EXPECT_FLOAT_EQ(particle.colour.w, 64);
    pass(8);
    EXPECT_EQ(system.GetState(), PS_Idle);
    EXPECT_EQ(manager->FreeParticleCount(), 500);
}

TEST_F(Particles, AStoppedSystemComesBackBehindItsLastParticleButAnIdleOneAtOnce) {
    ParticleSystem &first = start(), &second = start();
    pass(5);
    second.SetState(PS_Idle);
    manager->StopSystem(&first);
    manager->StopSystem(&second);
    EXPECT_EQ(manager->FreeSystemCount(), 49);
    EXPECT_EQ(liveParticles(), 2);
    pass(18);
    EXPECT_EQ(manager->FreeSystemCount(), 50);
}

TEST_F(Particles, ColoursAreHalvedOnceAlsoWhenTheFileIsMissing) {
    const std::string said = printed([&] { manager->LoadGroup("a\\b"); });
    EXPECT_NE(said.find("particles/configs/a/b.pb"), std::string::npos);
    EXPECT_EQ(manager->LoadGroup("a\\b").colourKeyA.base, (v4f{127.5f, 0, 0, 128}));
    group.colourKeyA.base.y = 100;
    provide("a/b");
    EXPECT_EQ(manager->LoadGroup("a\\b").colourKeyA.base, (v4f{127.5f, 50, 0, 128}));
    EXPECT_EQ(manager->GetGroup(StringRef("other").hash()), nullptr);
}

TEST_F(Particles, ABillboardFadesOutBeforeItFillsThePicture) {
    const OwnedTexture texture = paintTexture(8, 8, [](int, int) { return white | opaque; });
    group.texture = texture.get();
    group.emissionMode = Emission::Burst;
    group.startRate = 1;
    group.startScale = group.endScale = {1, 0, 0};
    group.colourKeyA = {{128, 128, 128, 128}, {}, {}};
    const auto brightnessAt = [&](f32 distance) {
        ParticleSystem& system = start();
        system.emitterMatrix.r3 = {0, 0, distance, 1};
        pass(1);
        manager->Draw(view->viewport);
        manager->FreeSystem(&system);
        return shoot().at(256, 256) & 255;
    };
    EXPECT_EQ(brightnessAt(10), 255u);
    EXPECT_NEAR(brightnessAt(2.07f), 128, 20);
    EXPECT_EQ(brightnessAt(1.4f), 0u);
    group.texture = nullptr;
    EXPECT_EQ(brightnessAt(10), 0u);
}

TEST_F(Particles, PointsNeedNoTextureAndShowOnlyInFrontOfTheCamera) {
    group.renderMode = ParticleSystemDesc::RenderMode::Points;
    group.emissionMode = Emission::Burst;
    group.startRate = 1;
    group.colourKeyA = {{0, 255, 0, 128}, {}, {}};
    start().emitterMatrix.r3 = {5, 0, 10, 1};
    start().emitterMatrix.r3 = {5, 0, -5, 1};
    pass(1);
    manager->Draw(view->viewport);
    expectAbout(shoot().drawn(), {384, 256, 384, 256});
}

TEST_F(Particles, FlamesFollowTheirExhaustsWhileTheyDieAndThenLetGo) {
    group.space = ParticleSystemDesc::Space::Emitter;
    provide("CarMisc/Engine_Backfire");
    Matrix car;
    BackfireEffect flames({car, {v4f{-1, 0, 0}, v4f{1, 0, 0}}});
    flames.Update();
    pass(5);
    car.r3.z = 7;
    flames.Stop(true);
    EXPECT_EQ(manager->Systems()[49].emitterMatrix.r3, (v4f{-1, 0, 7, 1}));
    flames.Update();
    EXPECT_FALSE(flames.IsRunning());

    pass(20);
    const ParticleSystem& lentAgain = start();
    flames.Stop(true);
    EXPECT_EQ(lentAgain.GetState(), PS_Running);
    flames.Update();
    EXPECT_TRUE(flames.IsRunning());
}

TEST_F(Particles, AnEffectTakesAllItsSystemsOrNoneAndMayOutliveTheManager) {
    SurfaceEffect::Tyre tyre;
    SurfaceEffect dust(SurfaceEffect::Kind::Gravel, tyre);
    ParticleSystem* last = nullptr;
    while (manager->FreeSystemCount() > 1)
        last = manager->AllocSystem();
    dust.Update();
    EXPECT_FALSE(dust.IsRunning());
    EXPECT_EQ(manager->FreeSystemCount(), 1);

    manager->FreeSystem(last);
    dust.Update();
    EXPECT_TRUE(dust.IsRunning());
    tyre.surface++;
    dust.Update();
    EXPECT_FALSE(dust.IsRunning());

    pass(2);
    dust.Update();
    manager.reset();
    dust.Update();
    EXPECT_FALSE(dust.IsRunning());
}

TEST_F(Particles, ABlownEngineSmokesAndBurnsInTurns) {
    const Matrix car;
    BlowoutEffect blowout({car, {}});
    const auto emits = [&](const char* name) {
        return std::ranges::any_of(manager->Systems(), [&](const ParticleSystem& system) {
            return system.GetState() == PS_Running && std::string(system.Desc().name).ends_with(name);
        });
    };
    std::string story;
    blowout.Update();
    platform::kernel::sleep(500'000);
    for (int second = 0; second < 42; second++) {
        blowout.Update();
        story += ".sfB"[emits("Smoke") + 2 * emits("Flames")];
        platform::kernel::sleep(1'000'000);
    }
    EXPECT_EQ(story, "s.ffffBfBf" + std::string(20, 's') + std::string(12, '.'));
}

}  // namespace

}  // namespace corvanta
