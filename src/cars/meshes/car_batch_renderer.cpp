#include "cars/meshes/car_batch_renderer.h"

#include <algorithm>
#include <utility>

#include "cars/effects/car_light_effects.h"
#include "cars/meshes/car_mesh_catalogue.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/renderer.h"
#include "render/scene/light.h"
#include "render/shaders/model_shaders.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_manager.h"

namespace corvanta {
namespace {

constexpr int tyreTargetSide = 128, brakeTargetSide = 32;  // texels
constexpr u32 streamBytes = 0x1000;

// The light that reaches a car from all sides. Its w scales the opacity, and must be 1.
constexpr v4f carAmbient{0.6f, 0.6f, 0.6f, 1};

constexpr u64 writeDepthOnly = gs::test(1, 0, 0, 2, 0, 0, 1, 2);  // by an alpha test that nothing passes

void buildState(GsRegisterPacket& packet, u64 test) {
    packet.Begin();
    packet.Set(gs::ALPHA_1, gs::blendByAlpha);
    packet.Set(gs::TEST_1, test);
    packet.End();
}

Texture* makeTarget(int side) {
    const TextureSettings finestLevel{.lodMethod = 1};
    return Renderer::textureManager->Create(side, side, 32, &finestLevel, true, false);
}

f32 toShare(u8 amount) { return f32(amount) / CarBatchEntry::fullAmount; }

// Sends a transform only when it differs from the last one.
class EntryWriter {
public:
    EntryWriter(Shader& current, int shaderMode, bool withInverse)
        : shader(current), mode(shaderMode), inverse(withInverse) {}

    void Forget() { lastMatrix = nullptr; }

    void Write(const CarBatchEntry& entry) {
        if (IsNew(entry.matrix))
            SendTransform(shader, mode, *entry.matrix, entry.needsClipping, inverse);
        EmitPacketVariant(shader, entry.packet, entry.needsClipping);
    }
    void Write(SpadStream& stream, const CarBatchEntry& entry) {
        if (IsNew(entry.matrix))
            SendTransformToStream(shader, stream, mode, *entry.matrix, entry.needsClipping, inverse);
        EmitPacketVariantToStream(shader, stream, entry.packet, entry.needsClipping);
    }

private:
    bool IsNew(const Matrix* matrix) { return std::exchange(lastMatrix, matrix) != matrix; }

    Shader& shader;
    const int mode;
    const bool inverse;
    const Matrix* lastMatrix = nullptr;
};

Shader& useLitShader() {
    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    Matrix directions = LightSet::global.directionMatrix;
    directions.r3 = carAmbient;
    SendTransformAndLights(shader, Matrix(), directions, LightSet::global.colourMatrix,
                           default_mode::litTinted, 0, false);
    return shader;
}

struct Overlay {
    Texture* texture;
    u8 amount;

    bool Shows() const { return texture && amount > 0; }
};

// Binds the base with the overlays blended on it in their order. `target` is only drawn into when an overlay
// shows.
void bindWithOverlays(SpadStream& stream, Texture* target, Texture* base,
                      std::initializer_list<Overlay> overlays) {
    if (!std::ranges::any_of(overlays, &Overlay::Shows)) {
        Texture::BindToStream(base, stream);
        return;
    }
    TextureManager::CopyTextureToStream(stream, target, base);
    for (const Overlay& overlay : overlays)
        if (overlay.Shows())
            TextureManager::CopyTextureToStreamWithMode(stream, target, overlay.texture, overlay.amount);
    Texture::BindToStream(target, stream);
}

}  // namespace

void CarBatchRenderer::Init() {
    tyreTarget = makeTarget(tyreTargetSide);
    brakeTarget = makeTarget(brakeTargetSide);
    buildState(depthOnlyPacket, writeDepthOnly);
    buildState(colourPassPacket, gs::depthGreaterOrEqual);
    buildState(noDepthWritePacket, gs::depthGreaterOrEqual | gs::keepDepth);
    buildState(scenePacket, gs::depthGreater | gs::depthWhereSolid);
}

void CarBatchRenderer::DrawDepth(std::span<const CarBatch> batches) const {
    Shader& shader = useLitShader();
    depthOnlyPacket.Emit();
    for (const CarBatch& batch : batches) {
        if (batch.blended)
            continue;
        EntryWriter writer(
            shader, batch.packetFlags & LodPart::unlit ? default_mode::plain : default_mode::lit, false);
        for (const CarBatchEntry& entry : batch.Entries())
            writer.Write(entry);
    }
}

void CarBatchRenderer::DrawColour(std::span<const CarBatch> batches) const {
    useLitShader().colourPending = 1;  // other programs may have overwritten the tint
    DrawBatches(batches, false);
    if (CarLightEffects::current)
        CarLightEffects::current->DrawBrakeGlows();
    DrawBatches(batches, true);
}

void CarBatchRenderer::DrawBatches(std::span<const CarBatch> batches, bool blended) const {
    SpadStream stream(0, streamBytes);
    const GsRegisterPacket* inForce = nullptr;
    for (const CarBatch& batch : batches) {
        if (batch.blended != blended || batch.Entries().empty())
            continue;
        const GsRegisterPacket* const state =
            batch.packetFlags & LodPart::noDepthWrite ? &noDepthWritePacket : &colourPassPacket;
        if (std::exchange(inForce, state) != state)
            state->EmitToStream(stream);
        DrawBatch(stream, batch);
    }
}

void CarBatchRenderer::DrawBatch(SpadStream& stream, const CarBatch& batch) const {
    Shader& shader = GetDefaultShader();
    EntryWriter writer(
        shader, batch.packetFlags & LodPart::unlit ? default_mode::tinted : default_mode::litTinted, false);
    const CarBatchEntry::Compose* bound = nullptr;
    for (const CarBatchEntry& entry : batch.Entries()) {
        if (!bound || *bound != entry.compose)
            BindComposed(stream, batch.texture, entry.compose);
        bound = &entry.compose;
        const f32 light = toShare(entry.intensity);
        shader.ChangeColour({light, light, light, toShare(entry.alpha)});
        writer.Write(stream, entry);
    }
}

// All textures that go into a target are made resident together with it: the target is lost when the cache
// switches halves.
void CarBatchRenderer::BindComposed(SpadStream& stream, Texture* texture,
                                    const CarBatchEntry::Compose& compose) const {
    const CarMeshCatalogue& blends = CarMeshCatalogue::Get();
    TextureCache& cache = Renderer::textureManager->Cache();
    if (compose.dirt || compose.grass || compose.blisters) {
        cache.MakeResidentListToStream(
            stream, {texture, blends.grassTexture, blends.dirtTexture, blends.blistersTexture, tyreTarget});
        bindWithOverlays(stream, tyreTarget, texture,
                         {{blends.grassTexture, compose.grass},
                          {blends.dirtTexture, compose.dirt},
                          {blends.blistersTexture, compose.blisters}});
    } else if (compose.brakeLight) {
        cache.MakeResidentListToStream(stream, {texture, blends.brakeLightTexture, brakeTarget});
        bindWithOverlays(stream, brakeTarget, texture, {{blends.brakeLightTexture, compose.brakeLight}});
    } else {
        Texture::BindToStream(compose.alloy ? compose.alloy : texture, stream);
    }
}

// Adds the reflection map to the picture, in proportion to each entry's strength.
void CarBatchRenderer::DrawReflection(std::span<const CarBatch> batches, const Reflection& reflection) const {
    if (!reflection.map)
        return;
    EnvMapShader& shader = GetEnvMapShader();
    shader.useEyePosition = false;
    shader.eyePosition = reflection.altEyePosition;
    Shader::Use(shader);
    Texture::Bind(reflection.map);

    EntryWriter writer(shader, default_mode::plain, true);
    int strengthInForce = 0;
    for (const CarBatch& batch : batches) {
        if (batch.blended || !(batch.reflective || reflection.allBatches))
            continue;
        for (const CarBatchEntry& entry : batch.Entries()) {
            const int strength = int(toShare(entry.intensity) * toShare(entry.alpha) * f32(entry.reflection));
            if (strength == 0)
                continue;
            if (entry.viewerInside != shader.useEyePosition) {
                shader.useEyePosition = entry.viewerInside;
                shader.Begin();
                writer.Forget();
            }
            if (std::exchange(strengthInForce, strength) != strength)
                SetBlendModeVu(strength, Blend::Added);
            writer.Write(entry);
        }
    }
    shader.useEyePosition = false;
}

void CarBatchRenderer::Finish() const {
    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    shader.SetColour({1, 1, 1, 1});
    scenePacket.Emit();
}

}  // namespace corvanta
