#include "effects/particles/effect_kinds.h"

#include <algorithm>
#include <span>

#include "core/maths/random.h"

namespace corvanta {

namespace {

constexpr f32 brakeDustFollows = 0.25f;  // share of the car's velocity

constexpr StringRef surfaceGroups[][2] = {{"CarSurface/Gravel_Chunks", "CarSurface/Gravel_Cloud"},
                                          {"CarSurface/Grass_Chunks", "CarSurface/Grass_Cloud"},
                                          {"CarSurface/Water_Chunks", "CarSurface/Water_Cloud"},
                                          {"CarSurface/Skid_Chunks", "CarSurface/Skid_Cloud"}};

// For the chunks, then for the cloud.
constexpr struct {
    f32 follows;  // share of the car's velocity
    f32 fullIntensity;
} surfaceSteering[] = {{0.5f, 20}, {0.15f, 10}};

// Seconds after the engine has failed.
struct BlowoutWindow {
    f32 from, to;
};
constexpr BlowoutWindow flameWindows[] = {{2, 8}, {8, 10}},
                        smokeWindows[] = {{0, 1}, {6, 7}, {8, 9}, {10, 30}};
constexpr std::span<const BlowoutWindow> blowoutWindows[] = {flameWindows, smokeWindows};
constexpr f32 blowoutEnds = 40;

}  // namespace

BrakeDustEffect::BrakeDustEffect(const Matrix& wheelMatrix, const v4f& carVelocity)
    : ParticleEffect({"Wheels/BrakeDust"}), wheel(wheelMatrix), velocity(carVelocity) {}

void BrakeDustEffect::OnUpdate() {
    System(0)->emitterMatrix = wheel;
    System(0)->spawner.inheritedVelocity = velocity * brakeDustFollows;
}

SurfaceEffect::SurfaceEffect(Kind kind, const Tyre& source)
    : ParticleEffect({surfaceGroups[int(kind)][0], surfaceGroups[int(kind)][1]}), tyre(source) {}

void SurfaceEffect::OnStart() {
    surfaceAtStart = tyre.surface;
    ParticleEffect::OnStart();
}

void SurfaceEffect::OnUpdate() {
    if (tyre.surface != surfaceAtStart)
        return Stop(true);
    for (size_t i = 0; i < std::size(surfaceSteering); i++) {
        ParticleSystem& system = *System(i);
        system.emitterMatrix = tyre.matrix;
        system.spawner.inheritedVelocity = tyre.velocity * surfaceSteering[i].follows;
        system.spawner.rateMultiplier =
            std::clamp(tyre.intensity / surfaceSteering[i].fullIntensity, 0.0f, 1.0f);
    }
}

void SurfaceEffect::CatchUp() {
    for (size_t i = 0; IsRunning() && i < std::size(surfaceSteering); i++)
        System(i)->CatchUp(tyre.velocity, tyre.acceleration);
}

Matrix Exhausts::At(size_t exhaust) const {
    const v4f offset = offsets[exhaust];
    return {car.r0, car.r1, car.r2, v4f{offset.x, offset.y, offset.z, 1} * car};
}

BackfireEffect::BackfireEffect(const Exhausts& carExhausts)
    : ParticleEffect({"CarMisc/Engine_Backfire", "CarMisc/Engine_Backfire"}), exhausts(carExhausts) {}

void BackfireEffect::OnUpdate() {
    for (size_t i = 0; i < exhausts.offsets.size(); i++)
        if (ParticleSystem* const system = System(i))
            system->emitterMatrix = exhausts.At(i);
}

BlowoutEffect::BlowoutEffect(const Exhausts& carExhausts)
    : ParticleEffect({"CarMisc/Engine_BlowoutFlames", "CarMisc/Engine_BlowoutSmoke"}),
      exhausts(carExhausts) {}

void BlowoutEffect::OnStart() { burningExhaust = RandomU32() & 1; }

void BlowoutEffect::OnUpdate() {
    const auto isOpen = [this](BlowoutWindow window) { return window.from < age && age < window.to; };
    for (size_t i = 0; i < std::size(blowoutWindows); i++) {
        ParticleSystem& system = *System(i);
        system.emitterMatrix = exhausts.At(burningExhaust);
        if (age > blowoutEnds)
            system.SetState(PS_Idle);
        else if (std::ranges::any_of(blowoutWindows[i], isOpen))
            system.SetState(PS_Running);
        else if (system.IsActive() && !RestartSystem(i))
            return;
    }
}

ChampagneEffect::ChampagneEffect(const Matrix& bottleMatrix)
    : ParticleEffect({"Podium/ChampagneSpray"}), bottle(bottleMatrix) {}

}  // namespace corvanta
