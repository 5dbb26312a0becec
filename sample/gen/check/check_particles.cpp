#include "sample/gen/check/check_particles.h"

#include <cstdio>

#include "effects/particles/particle_system_desc.h"
#include "render/textures/mip_file.h"
#include "sample/gen/common/made_files.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {

int checkParticles(const std::string& made) {
    const MadeFiles files(made);
    const Table groups = readTables("tables/particle.txt").at("groups");
    int faults = 0;
    for (const Row& row : groups) {
        const String path("particles/configs/", row["name"].c_str(), ".pb");
        ParticleSystemDesc group;
        const char* const fault = !group.Load(path) ? "can't be read"
                                  : !MipFile(String("particles/textures/", group.textureName), false).loaded
                                      ? "has no texture"
                                      : nullptr;
        if (fault) {
            std::fprintf(stderr, "%s %s\n", path.text, fault);
            faults++;
        }
    }
    return faults;
}

}  // namespace corvanta::samplegen
