#include "effects/particles/particle_spawner.h"

#include "core/maths/random.h"
#include "core/maths/trigonometry.h"
#include "platform/numbers.h"

namespace corvanta {

namespace {

v4f randomSignedVector() { return {RandomSigned(), RandomSigned(), RandomSigned(), RandomSigned()}; }

f32 drawFrom(const FloatRange& range) { return range.Sample(RandomSigned()); }

void placeParticle(Particle& particle, const ParticleSystemDesc& desc, const Matrix& emitter) {
    const Matrix frame = desc.space == ParticleSystemDesc::Space::Emitter ? Matrix() : emitter;
    if (desc.spawnKind == ParticleSystemDesc::Spawn::FromRanges) {
        const v4f place = desc.positionRange.SamplePerComponent(randomSignedVector());
        const v4f direction = desc.velocityRange.SamplePerComponent(randomSignedVector());
        particle.position = v4f{place.x, place.y, place.z, 1} * frame;
        particle.velocity = v4f{direction.x, direction.y, direction.z, 0} * frame;
    } else if (!particle.hasLived) {
        particle.position = frame.r3;
        particle.velocity = {};
    }
    particle.hasLived = true;
}

void turnAndSizeParticle(Particle& particle, const ParticleSystemDesc& desc) {
    particle.spinRate = 0;
    if (desc.spin) {
        const f32 rate = platform::safeDivide(drawFrom(desc.spinTurns) * 2 * pi, particle.lifetime);
        particle.spinRate = RandomSigned() < 0 ? -rate : rate;
    }
    particle.angle = RandomFloat() * 2 * pi;

    particle.scale = drawFrom(desc.startScale);
    particle.scaleTime = drawFrom(desc.scaleTime);
    particle.endScale = desc.scaleHold ? drawFrom(desc.endScale) : 0;
    particle.scaleRate =
        desc.scaleHold ? platform::safeDivide(particle.endScale - particle.scale, particle.scaleTime) : 0;
}

}  // namespace

void ParticleSpawner::Spawn(Particle& particle, const ParticleSystemDesc& desc, const Matrix& emitter,
                            f32 frameTime) const {
    placeParticle(particle, desc, emitter);
    particle.lifetime = drawFrom(desc.lifetime);
    particle.age = -frameTime;
    particle.velocity = particle.velocity * drawFrom(desc.speed) + inheritedVelocity;
    particle.velocity.w = 0;

    const auto colourFrom = [&](const VectorRange& range) {
        return desc.uniformColourVariation ? range.SampleUniform(RandomSigned())
                                           : range.SamplePerComponent(randomSignedVector());
    };
    particle.colour = colourFrom(birthColour);
    particle.colourRate =
        (colourFrom(deathColour) - particle.colour) * platform::safeDivide(1, particle.lifetime);
    turnAndSizeParticle(particle, desc);
}

}  // namespace corvanta
