#include "scenery/landscape/landscape_chunk_pass.h"

#include <algorithm>

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/packets/render_state.h"
#include "render/shaders/shader.h"
#include "render/shaders/specular_shader.h"
#include "render/textures/texture.h"
#include "render/textures/texture_manager.h"

namespace corvanta {

namespace {

// The flagged chunks of a set in one detail class.
class VisibleChunks {
public:
    VisibleChunks(int detail, const ChunkSet& set, LandscapeChunkPass::Packets all)
        : packets(all), first(set.firstChunk[size_t(detail)]), end(set.endChunk[size_t(detail)]) {
        for (size_t i = first; i < end; i++)
            if (const u8 flag = LandscapePassState::current.flags[i])
                hasVariant[variantOf(flag)] = true;
    }

    bool Any() const { return hasVariant[0] || hasVariant[1]; }

    // Calls begin(variant) before each group that isn't empty, and emit(packet, fade) for its chunks.
    template <class Begin, class Emit>
    void ForEach(const Begin& begin, const Emit& emit) const {
        for (const int variant : {1, 0}) {
            if (!hasVariant[variant])
                continue;
            begin(variant);
            for (size_t i = first; i < end; i++)
                if (const u8 flag = LandscapePassState::current.flags[i]; flag && variantOf(flag) == variant)
                    emit(packets[i], f32(flag & LandscapePassState::fadeMask) / LandscapePassState::fadeMask);
        }
    }

private:
    static int variantOf(u8 flag) { return flag >= LandscapePassState::crossing; }

    const LandscapeChunkPass::Packets packets;
    const size_t first, end;
    bool hasVariant[2] = {};
};

Shader& shaderInForce() { return static_cast<Shader&>(*RenderState::currentShader); }

// Most chunks have the same fade as the one before: the tint is sent only when it changes.
void drawFaded(const VisibleChunks& chunks, Texture* texture, int mode,
               v4f tint = LandscapeChunkPass::noTint) {
    if (!chunks.Any())
        return;
    Texture::Bind(texture);
    Shader& shader = shaderInForce();
    shader.colourPending = 1;
    chunks.ForEach([&](int variant) { SetObjectTransform(shader, mode, Matrix(), variant, false); },
                   [&](const Quadword* packet, f32 fade) {
                       shader.ChangeColour({tint.x, tint.y, tint.z, tint.w * fade});
                       EmitPacket(shader, packet);
                   });
    shader.SetColour(LandscapeChunkPass::noTint);
}

}  // namespace

constinit LandscapePassState LandscapePassState::current;

void LandscapeChunkPass::Plain(int detail, const ChunkSet& set, Packets packets) {
    const VisibleChunks chunks(detail, set, packets);
    if (!chunks.Any())
        return;
    Texture::Bind(set.texture);
    Shader& shader = shaderInForce();
    chunks.ForEach(
        [&](int variant) { SetObjectTransform(shader, default_mode::plain, Matrix(), variant, false); },
        [&](const Quadword* packet, f32) { EmitPacket(shader, packet); });
}

void LandscapeChunkPass::Faded(int detail, const ChunkSet& set, Packets packets, v4f tint) {
    drawFaded({detail, set, packets}, set.texture, default_mode::tinted, tint);
}

void LandscapeChunkPass::FadedMode6(int detail, const ChunkSet& set, Packets packets, v4f tint) {
    drawFaded({detail, set, packets}, set.texture, default_mode::tintedWithNormals, tint);
}

void LandscapeChunkPass::FadedUntextured(int detail, const ChunkSet& set, Packets packets) {
    drawFaded({detail, set, packets}, nullptr, default_mode::tinted);
}

void LandscapeChunkPass::WeatherFaded(int detail, const ChunkSet& set, Packets packets, v4f hue) {
    const LandscapePassState& state = LandscapePassState::current;
    v4f tint = hue * state.wetColourFactor;
    tint.w = state.wetAlphaFactor;
    drawFaded({detail, set, packets}, set.texture, default_mode::tinted, tint);
}

void LandscapeChunkPass::FrameCopy(int detail, const ChunkSet& set, Packets packets) {
    constexpr u32 switchedOff = 0xFF000000;
    const VisibleChunks chunks(detail, set, packets);
    if (!chunks.Any())
        return;
    Texture::Bind(set.texture);  // only what is resident can be drawn into
    if (LandscapePassState::current.drawMode > 0)
        TextureManager::CopyFrameToTexture(set.texture);
    else
        TextureManager::FillTexture(set.texture, switchedOff);
    EmitGsRegisters({{gs::TEXA, gs::TexA::alpha0.put(128)}});
    drawFaded(chunks, set.texture, default_mode::tinted);
}

void LandscapeChunkPass::Specular(int detail, const ChunkSet& set, Packets packets) {
    SpecularShader& shader = GetSpecularShader();
    VisibleChunks(detail, set, packets)
        .ForEach(
            [&](int variant) {
                Shader::Use(shader);
                SelectVariant(shader, variant);
            },
            [&](const Quadword* packet, f32) { shader.EmitPacket(packet); });
}

void LandscapeChunkPass::Bare(int detail, const ChunkSet& set, Packets packets) {
    Shader& shader = shaderInForce();
    VisibleChunks(detail, set, packets)
        .ForEach([&](int variant) { SelectVariant(shader, variant); },
                 [&](const Quadword* packet, f32) { EmitPacket(shader, packet); });
}

}  // namespace corvanta
