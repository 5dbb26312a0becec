#pragma once

#include <span>

#include "effects/particles/particle_spawner.h"

namespace corvanta {

enum ParticleSystemState {
    PS_Initial = 15,  // never set up
    PS_Running,
    PS_Idle,     // neither moved nor drawn; it keeps its particles until it runs again
    PS_Stopping  // emits no more, and becomes idle when its last particle has died
};

// One emitter with its particles. The particle manager lends it out, moves it and has it drawn.
class ParticleSystem {
public:
    // The pool and the clock, in seconds, must outlive the system.
    ParticleSystem(ParticlePool& particles, const f32& clock);

    void Setup(const ParticleSystemDesc& definition);  // copies it; the system is then idle
    void SetState(ParticleSystemState next);           // from idle to running it starts afresh
    ParticleSystemState GetState() const { return state; }
    bool IsActive() const { return state == PS_Running || state == PS_Stopping; }

    void Update();                                 // to the clock's time, while it is active
    void CatchUp(v4f velocity, v4f acceleration);  // as if it had run while its emitter moved here

    const ParticleSystemDesc& Desc() const { return desc; }
    std::span<Particle* const> Particles() const { return live; }  // in the order of their births
    Matrix ToWorld() const;                                        // from the particles' space
    const v4f* BoxCorners() const { return box; }  // in the world, round the particles' centres

    Matrix emitterMatrix;  // its owner places it
    ParticleSpawner spawner;

private:
    void Restart();
    void Advance(f32 frameTime);
    f32 FollowProgress(f32 age);
    int DueParticles(f32 rate, f32 age);
    void Spawn(int amount, f32 frameTime);
    void Integrate(f32 frameTime);
    void FindBox();

    ParticlePool& pool;
    const f32& time;
    ParticleSystemDesc desc;
    ParticleList live;
    ParticleSystemState state = PS_Initial;
    bool hasMoved = false, burstDone = false;  // since the restart
    f32 startTime = 0, previousTime = 0;
    f32 emissionTime = 0;  // that hasn't become particles yet
    v4f box[8];
};

}  // namespace corvanta
