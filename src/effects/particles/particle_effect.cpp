#include "effects/particles/particle_effect.h"

#include "core/time.h"
#include "render/scene/box.h"

namespace corvanta {

ParticleEffect::ParticleEffect(std::initializer_list<StringRef> groups) {
    GParticleManager* const manager = GParticleManager::current;
    if (!manager)
        return;
    for (const StringRef name : groups) {
        const ParticleSystemDesc* const loaded = manager->GetGroup(name.hash());
        emitterSpace =
            (loaded ? *loaded : manager->LoadGroup(name)).space == ParticleSystemDesc::Space::Emitter;
        groupKeys.at(groupCount++) = name.hash();
    }
}

void ParticleEffect::Update() {
    if (running && !System(0))  // its manager has gone
        running = false;
    if (!running && Drain())
        Start();
    if (!running)
        return;
    age = Seconds() - startTime;
    OnUpdate();
}

void ParticleEffect::Start() {
    if (!GParticleManager::current || groupCount == 0)
        return;
    running = true;
    for (size_t i = 0; i < groupCount; i++)
        if (!Borrow(i))
            return Stop(false);
    startTime = Seconds();
    OnStart();
}

void ParticleEffect::OnStart() {
    for (size_t i = 0; i < groupCount; i++)
        System(i)->SetState(PS_Running);
}

bool ParticleEffect::Borrow(size_t index) {
    GParticleManager& manager = *GParticleManager::current;
    const ParticleSystemDesc* const group = manager.GetGroup(groupKeys[index]);
    ParticleSystem* const system = group ? manager.AllocSystem() : nullptr;
    if (!system)
        return false;
    system->Setup(*group);
    loans[index] = manager.LoanOf(system);
    return true;
}

void ParticleEffect::Stop(bool letDie) {
    for (size_t i = 0; i < groupCount; i++) {
        ParticleSystem* const system = System(i);
        if (system && letDie)
            GParticleManager::current->StopSystem(system);
        else if (system)
            GParticleManager::current->FreeSystem(system);
    }
    running = false;
    if (emitterSpace && letDie)
        Drain();
    else
        loans = {};
}

// Steers the stopped systems that still have particles. True when there are none.
bool ParticleEffect::Drain() {
    bool drained = true;
    for (size_t i = 0; i < groupCount; i++) {
        if (System(i) && System(i)->IsActive())
            drained = false;
        else
            loans[i] = {};
    }
    if (!drained)
        OnStopping();
    return drained;
}

bool ParticleEffect::RestartSystem(size_t index) {
    ParticleSystem* const old = System(index);
    if (!Borrow(index)) {
        Stop(true);
        return false;
    }
    GParticleManager::current->StopSystem(old);
    return true;
}

bool ParticleEffect::Contains(v4f point) const {
    for (size_t i = 0; i < groupCount; i++)
        if (const ParticleSystem* const system = System(i); system && PointInBox(system->BoxCorners(), point))
            return true;
    return false;
}

}  // namespace corvanta
