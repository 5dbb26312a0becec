#include "effects/particles/particle_system_desc.h"

#include <algorithm>

#include "core/streams/stored_values.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/textures/texture.h"

namespace corvanta {

namespace {

// False: the file is too short.
bool readParticleFields(Input& file, ParticleSystemDesc& d) {
    static_assert(sizeof(VectorRange) == 48 && sizeof(FloatRange) == 12);
    ValueReader reader(file);
    const auto read = [&](auto&... fields) { (reader.read(&fields, sizeof fields), ...); };
    const i32 storedVersion = reader.get<i32>();
    read(d.name, d.textureName);
    read(d.colourKeyA, d.colourKeyB, d.colourKeyC, d.colourKeyD, d.positionRange, d.velocityRange);
    read(d.blendA, d.blendB, d.blendC, d.blendD, d.blendFix);
    read(d.spawnKind, d.reservedFloat, d.space, d.emissionMode, d.startRate, d.endRate, d.duration);
    read(d.gravityScale, d.renderMode, d.scaleHold, d.spin);
    if (storedVersion < 2)
        reader.get<u32>();  // a field that was dropped
    read(d.uniformColourVariation, d.reservedInt, d.velocityFirst);
    read(d.spinTurns, d.scaleTime, d.lifetime, d.speed, d.startScale, d.endScale);
    return !reader.damaged;
}

}  // namespace

bool ParticleSystemDesc::Load(StringRef path) {
    const std::unique_ptr<Input> file = Input::open(path);
    ParticleSystemDesc stored;
    if (!file || !readParticleFields(*file, stored))
        return false;
    stored.texture = texture;
    stored.name[nameSize - 1] = stored.textureName[nameSize - 1] = 0;

    // Groups were made with the artists' pictures, and are drawn with the game's.
    String gameTexture(stored.textureName);
    gameTexture.replaceAll(".tga", ".mip");
    std::ranges::copy(gameTexture, stored.textureName);
    *this = stored;
    return true;
}

void ParticleSystemDesc::Apply() const {
    Texture::Bind(texture);
    EmitGsRegisters(
        {{gs::TEST_1, gs::depthGreater | gs::keepDepth},
         {gs::ALPHA_1, gs::alpha(u32(blendA), u32(blendB), u32(blendC), u32(blendD), u32(blendFix))}});
}

}  // namespace corvanta
