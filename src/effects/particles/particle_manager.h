#pragma once

#include <map>
#include <vector>

#include "core/text/string.h"
#include "effects/particles/particle_renderer.h"
#include "effects/particles/particle_system.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

struct ParticleSettings {
    int maxParticles = 500;
    int maxSystems = 50;
    int packetQuadwords = 20000;  // for all views of a frame
    StringRef texturesPath = "particles/textures/";
    StringRef configsPath = "particles/configs/";
};

// Identifies one loan of a system. It is safe to keep: it finds nothing once the system has been handed back
// or its manager has gone.
struct ParticleLoan {
    size_t system = 0;
    u32 number = 0;  // 0 for none
};

// Owns all particles and particle systems of a scene, and the groups that they are set up from.
class GParticleManager {
public:
    static inline GParticleManager* current = nullptr;  // null outside races

    explicit GParticleManager(const ParticleSettings& chosen = {});  // it becomes the current one
    ~GParticleManager();
    GParticleManager(const GParticleManager&) = delete;
    GParticleManager& operator=(const GParticleManager&) = delete;

    // The borrower sets a system up and starts it.
    ParticleSystem* AllocSystem();            // null when all are lent
    void FreeSystem(ParticleSystem* system);  // its particles vanish
    void StopSystem(ParticleSystem* system);  // its particles live on; it is free after the last one
    ParticleLoan LoanOf(const ParticleSystem* system) const;
    static ParticleSystem* Find(ParticleLoan loan);

    void SetAllSystemsState(ParticleSystemState state);
    void Update(f32 time);  // seconds
    void Draw(const Viewport& viewport);

    // Loads or reloads a group; systems that were set up before keep the old one. A file that is missing or
    // too short is named on the console and changes nothing.
    const ParticleSystemDesc& LoadGroup(StringRef name);
    const ParticleSystemDesc* GetGroup(HString key) const;  // null when it isn't loaded
    bool HasGroup(HString key) const { return definitions.contains(key); }

    int FreeSystemCount() const { return int(freeSystems.size()); }
    int FreeParticleCount() const { return pool.FreeCount(); }
    std::span<const ParticleSystem> Systems() const { return systems; }

private:
    struct Lending {
        u32 number = 0;      // 0 while the system is free
        bool dying = false;  // becomes free once it is idle
    };

    size_t IndexOf(const ParticleSystem* system) const { return size_t(system - systems.data()); }
    Texture* GetTexture(StringRef name);
    void ReleaseUnusedTextures();

    static inline u32 lendingsSoFar = 0;  // of all managers

    const ParticleSettings settings;
    f32 currentTime = -1;
    ParticlePool pool;
    std::vector<ParticleSystem> systems;
    std::vector<Lending> lendings;  // one for each system
    std::vector<ParticleSystem*> freeSystems;
    std::map<HString, ParticleSystemDesc> definitions;
    std::map<HString, OwnedTexture> textures;  // null for one that is missing
    ParticleRenderer renderer;
};

}  // namespace corvanta
