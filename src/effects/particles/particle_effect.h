#pragma once

#include <array>
#include <initializer_list>

#include "effects/particles/particle_manager.h"

namespace corvanta {

// One or two groups of particles that an owner switches on and off together. It borrows a system for each
// while it runs. Without a particle manager it does nothing.
class ParticleEffect {
public:
    virtual ~ParticleEffect() { Stop(false); }
    ParticleEffect(const ParticleEffect&) = delete;
    ParticleEffect& operator=(const ParticleEffect&) = delete;

    // The owner calls one of these in every frame.
    void Update();
    void Stop(bool letDie);  // otherwise the particles vanish at once
    void Run(bool wanted) { wanted ? Update() : Stop(true); }

    bool IsRunning() const { return running; }
    bool Contains(v4f point) const;  // in the box round one system's particles

protected:
    explicit ParticleEffect(std::initializer_list<StringRef> groups);

    virtual void OnStart();  // starts all systems
    virtual void OnUpdate() = 0;
    virtual void OnStopping() {}  // while particles that move with their emitter die out

    ParticleSystem* System(size_t index) const { return GParticleManager::Find(loans[index]); }
    bool RestartSystem(size_t index);  // switches to a free system; without one, stops all and returns false

    f32 age = 0;  // seconds since the start

private:
    static constexpr size_t maxGroups = 2;

    void Start();
    bool Borrow(size_t index);
    bool Drain();

    std::array<HString, maxGroups> groupKeys;
    std::array<ParticleLoan, maxGroups> loans;
    size_t groupCount = 0;
    f32 startTime = 0;
    bool running = false;
    bool emitterSpace = false;  // of the last group
};

}  // namespace corvanta
