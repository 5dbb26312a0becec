#include "cars/effects/car_light_effects.h"

#include <utility>

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/packets/primitive_builder.h"
#include "render/packets/render_state.h"
#include "render/scene/scene_view.h"
#include "render/scene/visibility.h"
#include "render/shaders/shader.h"

namespace corvanta {

namespace {

constexpr size_t streamQuadwordsInFrame = 15360;
constexpr size_t quadwordsOfStream = 4 * VortexStream::maxVertices;  // with their share of the chunks' tags
constexpr int faintestStream = 2;
constexpr f32 glowHalfSide = 0.14f;  // m, across the axle

}  // namespace

CarLightEffects::CarLightEffects(int maxCars)
    : SceneObject(RL_Effects, renders),
      tailLights(size_t(maxCars)),
      brakeGlows(size_t(4 * maxCars + 2)),  // one car may have six wheels
      vortexStreams(size_t(2 * maxCars)),
      brakeGlowTexture(LoadOwnedTexture("cars/effects/brakeglow3.mip")),
      streamTexture(LoadOwnedTexture("cars/effects/streams2.mip")),
      glowQuad(MakeSquarePacket({0, 0, glowHalfSide, 0}, {0, glowHalfSide, 0, 0})),
      streamPackets(streamQuadwordsInFrame) {
    current = this;
}

CarLightEffects::~CarLightEffects() {
    if (current == this)
        current = nullptr;
}

void CarLightEffects::Render(SceneView* view) {
    if (view->vorticesOff || !streamTexture)
        return;
    const std::span<Quadword> room = streamPackets.Room();
    size_t written = 0;
    PrimStream strips;
    for (const VortexStream& stream : vortexStreams) {
        if (!stream.active || !PointInFrustum(view->viewport.planes, stream.position))
            continue;
        const f32 depth = view->viewport.GetViewDepth(stream.position);
        if (stream.Opacity(depth) < faintestStream || (written + 1) * quadwordsOfStream > room.size())
            continue;
        if (written++ == 0)
            strips.Begin(room.data(), int(room.size()), PrimStream::Strips, true, true, true);
        stream.Write(strips, depth);
    }
    if (written == 0)
        return;
    streamPackets.Keep(strips.End());

    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    Texture::Bind(streamTexture.get());
    EmitGsRegisters({{gs::TEST_1, gs::depthGreater | gs::keepDepth}, {gs::ALPHA_1, gs::alpha(0, 2, 0, 1)}});
    SetObjectTransform(shader, default_mode::plain, Matrix(), Shader::clipping, false);
    EmitPacket(shader, room.data());
}

void CarLightEffects::DrawBrakeGlows() const {
    const Viewport* const viewport = RenderState::currentViewport;
    if (!brakeGlowTexture || !viewport)
        return;
    Shader& shader = GetDefaultShader();
    bool prepared = false;
    for (const BrakeGlow& glow : brakeGlows) {
        if (glow.intensity <= 0)
            continue;
        Matrix place = *glow.hubFrame;
        place.r3 = glow.position * place;
        if (viewport->IsClipped(place.r3))
            continue;
        if (!std::exchange(prepared, true)) {
            Shader::Use(shader);
            Texture::Bind(brakeGlowTexture.get());
            EmitGsRegisters(
                {{gs::ALPHA_1, gs::blendByAlpha}, {gs::TEST_1, gs::depthGreaterOrEqual | gs::keepDepth}});
        }
        shader.SetColour({1, 1, 1, glow.intensity});
        SendTransform(shader, default_mode::tinted, place, Shader::clipping, false);
        EmitPacket(shader, glowQuad.get());
    }
}

}  // namespace corvanta
