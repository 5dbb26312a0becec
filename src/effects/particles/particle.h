#pragma once

#include <memory>
#include <vector>

#include "core/maths/vector.h"

namespace corvanta {

// Times are seconds. Position and velocity are in the space that the system's description names.
struct Particle {
    v4f position, velocity;
    v4f colour, colourRate;  // 128 is full
    f32 age = 0, lifetime = 0;
    f32 angle = 0, spinRate = 0;  // radians
    f32 scale = 0, scaleRate = 0, endScale = 0;
    f32 scaleTime = 0;  // the age at which it reaches the end scale
    bool hasLived = false;
};

using ParticleList = std::vector<Particle*>;

// All particles of a scene. The particle that was returned last is taken first.
class ParticlePool {
public:
    explicit ParticlePool(int count) : particles(size_t(count)) {
        spare.reserve(particles.size());
        for (Particle& particle : particles)
            spare.push_back(&particle);
    }

    int Capacity() const { return int(particles.size()); }
    int FreeCount() const { return int(spare.size()); }

    Particle* Take() {  // only while one is free
        Particle* const particle = spare.back();
        spare.pop_back();
        return particle;
    }
    void Return(Particle* particle) { spare.push_back(particle); }

private:
    std::vector<Particle> particles;
    ParticleList spare;
};

}  // namespace corvanta
