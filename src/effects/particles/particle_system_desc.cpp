#include "effects/particles/particle_system_desc.h"

#include <algorithm>

#include "core/streams/stored_values.h"
#include "core/text/text_field.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/textures/texture.h"

namespace corvanta {

namespace {

// Visits the fields that follow the version in a file, in their order there.
template <class Desc, class Visit>
void forStoredFields(Desc& d, i32 version, Visit visitOne) {
    static_assert(sizeof(VectorRange) == 48 && sizeof(FloatRange) == 12);
    const auto visit = [&](auto&... fields) { (visitOne(fields), ...); };
    visit(d.name, d.textureName);
    visit(d.colourKeyA, d.colourKeyB, d.colourKeyC, d.colourKeyD, d.positionRange, d.velocityRange);
    visit(d.blendA, d.blendB, d.blendC, d.blendD, d.blendFix);
    visit(d.spawnKind, d.reservedFloat, d.space, d.emissionMode, d.startRate, d.endRate, d.duration);
    visit(d.gravityScale, d.renderMode, d.scaleHold, d.spin);
    if (u32 dropped = 0; version < 2)
        visit(dropped);
    visit(d.uniformColourVariation, d.reservedInt, d.velocityFirst);
    visit(d.spinTurns, d.scaleTime, d.lifetime, d.speed, d.startScale, d.endScale);
}

// False: the file is too short.
bool readParticleFields(Input& file, ParticleSystemDesc& d) {
    ValueReader reader(file);
    forStoredFields(d, reader.get<i32>(), [&](auto& field) { reader.read(&field, sizeof field); });
    return !reader.damaged;
}

}  // namespace

v4f VectorRange::SamplePerComponent(v4f t) const {
    const auto sample = [&](f32 v4f::*part) {
        return FloatRange{base.*part, below.*part, above.*part}.Sample(t.*part);
    };
    return {sample(&v4f::x), sample(&v4f::y), sample(&v4f::z), sample(&v4f::w)};
}

bool ParticleSystemDesc::Load(StringRef path) {
    const std::unique_ptr<Input> file = Input::open(path);
    ParticleSystemDesc stored;
    if (!file || !readParticleFields(*file, stored))
        return false;
    stored.texture = texture;
    stored.name[nameSize - 1] = stored.textureName[nameSize - 1] = 0;

    // The files name the artists' pictures; the game's have another ending.
    String gameTexture(stored.textureName);
    gameTexture.replaceAll(".tga", ".mip");
    stored.SetTextureName(gameTexture);
    *this = stored;
    return true;
}

std::string ParticleSystemDesc::FileBytes() const {
    std::string bytes = bytesOf(version);
    forStoredFields(*this, version, [&](const auto& field) { bytes += bytesOf(field); });
    return bytes;
}

void ParticleSystemDesc::SetName(StringRef text) { setTextField(name, text); }

void ParticleSystemDesc::SetTextureName(StringRef text) { setTextField(textureName, text); }

void ParticleSystemDesc::HalveColours() {
    for (VectorRange* key : {&colourKeyA, &colourKeyB, &colourKeyC, &colourKeyD})
        for (v4f* colour : {&key->base, &key->below, &key->above})
            *colour = {colour->x / 2, colour->y / 2, colour->z / 2, colour->w};
}

void ParticleSystemDesc::Apply() const {
    Texture::Bind(texture);
    EmitGsRegisters(
        {{gs::TEST_1, gs::depthGreater | gs::keepDepth},
         {gs::ALPHA_1, gs::alpha(u32(blendA), u32(blendB), u32(blendC), u32(blendD), u32(blendFix))}});
}

}  // namespace corvanta
