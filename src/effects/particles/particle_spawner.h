#pragma once

#include "core/maths/matrix.h"
#include "effects/particles/particle.h"
#include "effects/particles/particle_system_desc.h"

namespace corvanta {

// Gives new particles their place, motion, colour and size.
struct ParticleSpawner {
    // The particle is born one frame early: the frame's integration brings its age to 0.
    void Spawn(Particle& particle, const ParticleSystemDesc& desc, const Matrix& emitter,
               f32 frameTime) const;

    // Steered by the system's owner; a restart sets them back.
    v4f inheritedVelocity;
    f32 rateMultiplier = 1;

    VectorRange birthColour, deathColour;
};

}  // namespace corvanta
