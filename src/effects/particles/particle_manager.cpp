#include "effects/particles/particle_manager.h"

#include <algorithm>
#include <cstdio>

#include "render/shaders/shader.h"

namespace corvanta {

GParticleManager::GParticleManager(const ParticleSettings& chosen)
    : settings(chosen),
      pool(settings.maxParticles),
      lendings(size_t(settings.maxSystems)),
      renderer(settings.packetQuadwords) {
    systems.reserve(lendings.size());
    while (systems.size() < lendings.size())
        freeSystems.push_back(&systems.emplace_back(pool, currentTime));
    current = this;
}

GParticleManager::~GParticleManager() {
    if (current == this)
        current = nullptr;
}

ParticleSystem* GParticleManager::AllocSystem() {
    if (freeSystems.empty())
        return nullptr;
    ParticleSystem* const system = freeSystems.back();
    freeSystems.pop_back();
    lendings[IndexOf(system)] = {++lendingsSoFar};
    return system;
}

void GParticleManager::FreeSystem(ParticleSystem* system) {
    Lending& lending = lendings[IndexOf(system)];
    if (lending.number == 0)
        return;
    lending = {};
    system->SetState(PS_Idle);
    freeSystems.push_back(system);
}

// An idle system may hold particles from before a rewind, which must not move again.
void GParticleManager::StopSystem(ParticleSystem* system) {
    if (!system->IsActive())
        return FreeSystem(system);
    lendings[IndexOf(system)].dying = true;
    system->SetState(PS_Stopping);
}

ParticleLoan GParticleManager::LoanOf(const ParticleSystem* system) const {
    return {IndexOf(system), lendings[IndexOf(system)].number};
}

ParticleSystem* GParticleManager::Find(ParticleLoan loan) {
    const bool lasts = current && loan.number != 0 && loan.system < current->lendings.size() &&
                       current->lendings[loan.system].number == loan.number;
    return lasts ? &current->systems[loan.system] : nullptr;
}

void GParticleManager::SetAllSystemsState(ParticleSystemState state) {
    for (ParticleSystem& system : systems)
        system.SetState(state);
}

void GParticleManager::Update(f32 time) {
    currentTime = time;
    for (ParticleSystem& system : systems) {
        if (system.IsActive())
            system.Update();
        else if (lendings[IndexOf(&system)].dying)
            FreeSystem(&system);
    }
}

void GParticleManager::Draw(const Viewport& viewport) {
    for (const ParticleSystem& system : systems)
        if (system.IsActive())
            renderer.Draw(system, viewport);
    Shader::Use(GetDefaultShader());
}

const ParticleSystemDesc& GParticleManager::LoadGroup(StringRef name) {
    String path(settings.configsPath, name, ".pb");
    path.replaceCharExact('\\', '/');
    const auto [entry, isNew] = definitions.try_emplace(name.hash());
    ParticleSystemDesc& definition = entry->second;
    const bool read = definition.Load(path);
    if (!read)
        std::printf("%s is missing or too short\n", path.text);
    if (read || isNew)
        definition.HalveColours();
    definition.SetName(name);

    definition.texture = nullptr;
    ReleaseUnusedTextures();
    definition.texture = GetTexture(definition.textureName);
    return definition;
}

const ParticleSystemDesc* GParticleManager::GetGroup(HString key) const {
    const auto found = definitions.find(key);
    return found == definitions.end() ? nullptr : &found->second;
}

Texture* GParticleManager::GetTexture(StringRef name) {
    constexpr TextureSettings nearestLevel{.minFilter = 4};
    const auto [entry, isNew] = textures.try_emplace(name.hash());
    if (isNew)
        entry->second = LoadOwnedTexture(String(settings.texturesPath, name), nearestLevel);
    return entry->second.get();
}

void GParticleManager::ReleaseUnusedTextures() {
    std::erase_if(textures, [this](const auto& entry) {
        const Texture* const texture = entry.second.get();
        const auto ofGroup = [=](const auto& group) { return group.second.texture == texture; };
        const auto ofSystem = [&](const ParticleSystem& system) {
            return LoanOf(&system).number != 0 && system.Desc().texture == texture;
        };
        return std::ranges::none_of(definitions, ofGroup) && std::ranges::none_of(systems, ofSystem);
    });
}

}  // namespace corvanta
