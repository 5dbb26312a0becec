#include "effects/particles/particle_system.h"

#include <algorithm>
#include <utility>

#include "effects/time_leap.h"
#include "platform/numbers.h"
#include "render/scene/box.h"

namespace corvanta {

namespace {

using Emission = ParticleSystemDesc::Emission;

constexpr f32 particleGravity = 9.8f;  // m/s2

VectorRange rangeBetween(const VectorRange& from, const VectorRange& to, f32 share) {
    const auto between = [share](v4f a, v4f b) { return a * (1 - share) + b * share; };
    return {between(from.base, to.base), between(from.below, to.below), between(from.above, to.above)};
}

void moveParticle(Particle& particle, const ParticleSystemDesc& desc, f32 dt) {
    const f32 fall = particleGravity * desc.gravityScale * dt;
    if (desc.velocityFirst)
        particle.velocity.y -= fall;
    particle.position += particle.velocity * dt;
    if (!desc.velocityFirst)
        particle.velocity.y -= fall;

    particle.angle += particle.spinRate * dt;
    particle.scale += particle.scaleRate * dt;
    if ((desc.scaleHold || desc.velocityFirst) && particle.scaleTime < particle.age)
        particle.scale = particle.endScale;
    particle.colour = highest({}, particle.colour + particle.colourRate * dt);
}

}  // namespace

ParticleSystem::ParticleSystem(ParticlePool& particles, const f32& clock) : pool(particles), time(clock) {
    live.reserve(size_t(pool.Capacity()));
}

void ParticleSystem::Setup(const ParticleSystemDesc& definition) {
    desc = definition;
    state = PS_Idle;
}

void ParticleSystem::SetState(ParticleSystemState next) {
    if (next == PS_Running && state == PS_Idle)
        Restart();
    state = next;
}

void ParticleSystem::Restart() {
    for (Particle* particle : live)
        pool.Return(particle);
    live.clear();
    FindBox();
    emissionTime = 0;
    startTime = time;
    hasMoved = burstDone = false;
    spawner = {};
}

Matrix ParticleSystem::ToWorld() const {
    return desc.space == ParticleSystemDesc::Space::Emitter ? emitterMatrix : Matrix();
}

void ParticleSystem::Update() {
    const f32 frameTime = std::exchange(hasMoved, true) ? time - previousTime : 0;
    previousTime = time;
    Advance(frameTime);
    FindBox();
    if (state == PS_Stopping && live.empty())
        state = PS_Idle;
}

void ParticleSystem::CatchUp(v4f velocity, v4f acceleration) {
    constexpr f32 frameTime = 0.02f;
    const v4f here = emitterMatrix.r3;
    for (f32 ago = desc.lifetime.base + desc.lifetime.above; ago > 0; ago -= frameTime) {
        emitterMatrix.r3 = here - (velocity - acceleration * (ago / 2)) * ago;
        Advance(frameTime);
    }
    emitterMatrix.r3 = here;
}

void ParticleSystem::Advance(f32 frameTime) {
    const f32 age = time - startTime;
    emissionTime = isTimeLeap(frameTime) ? 0 : emissionTime + frameTime;
    Spawn(DueParticles(FollowProgress(age), age), frameTime);
    Integrate(frameTime);
}

// Timed emission moves from its first colours and rate to its last. Returns the rate.
f32 ParticleSystem::FollowProgress(f32 age) {
    const f32 progress = desc.emissionMode == Emission::Timed
                             ? std::clamp(platform::safeDivide(age, desc.duration), 0.0f, 1.0f)
                             : 0;
    spawner.birthColour = rangeBetween(desc.colourKeyA, desc.colourKeyB, progress);
    spawner.deathColour = rangeBetween(desc.colourKeyC, desc.colourKeyD, progress);
    return desc.startRate * (1 - progress) + desc.endRate * progress;
}

// The fraction of a particle that is left over is dropped.
int ParticleSystem::DueParticles(f32 rate, f32 age) {
    if (desc.emissionMode == Emission::Burst) {
        state = PS_Stopping;
        return std::exchange(burstDone, true) ? 0 : platform::truncToInt(rate);
    }
    if (desc.emissionMode == Emission::Timed && desc.duration <= age)
        state = PS_Stopping;
    const bool emits = desc.emissionMode == Emission::Continuous || desc.emissionMode == Emission::Timed;
    const int due = emits && state == PS_Running ? platform::truncToInt(emissionTime * rate) : 0;
    if (due > 0)
        emissionTime = 0;
    return due;
}

void ParticleSystem::Spawn(int amount, f32 frameTime) {
    if (amount <= 0)
        return;
    const int count = std::min(platform::truncToInt(f32(amount) * spawner.rateMultiplier), pool.FreeCount());
    for (int i = 0; i < count; i++)
        spawner.Spawn(*live.emplace_back(pool.Take()), desc, emitterMatrix, frameTime);
}

void ParticleSystem::Integrate(f32 frameTime) {
    size_t survivors = 0;
    for (Particle* particle : live) {
        particle->age += frameTime;
        if (particle->age < particle->lifetime) {
            moveParticle(*particle, desc, frameTime);
            live[survivors++] = particle;
        } else {
            pool.Return(particle);
        }
    }
    live.resize(survivors);
}

void ParticleSystem::FindBox() {
    const Matrix toWorld = ToWorld();
    Bounds bounds;
    for (const Particle* particle : live)
        bounds.Include(particle->position * toWorld);
    corvanta::BoxCorners(box, bounds.min, bounds.max);
}

}  // namespace corvanta
