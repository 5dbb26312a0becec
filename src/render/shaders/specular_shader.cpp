#include "render/shaders/specular_shader.h"

#include <bit>
#include <utility>

#include "platform/gs_values.h"
#include "platform/memory.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/packets/render_state.h"
#include "render/render_target.h"
#include "render/textures/texture.h"
#include "render/vu/catalogue.h"

namespace corvanta {

namespace {

constexpr int specularQuadwords = sizeof(vu::SpecularParameters) / sizeof(Quadword);

platform::memory::DeviceStatic<SpecularShader> specularShader;

}  // namespace

SpecularShader& GetSpecularShader() { return *specularShader; }

SpecularShader::SpecularShader()
    : Shader("SpecularShader", vu::uploadPacket(vu::Program::Specular), vu::specularEntries) {}

void SpecularShader::ResetState() {
    Shader::ResetState();
    paramsDirty = true;  // other shaders put their lights in the same place
}

void SpecularShader::SetParameter(Quadword& parameter, v4f value) {
    parameter = std::bit_cast<Quadword>(value);
    paramsDirty = true;
}

void SpecularShader::SetLightDirection(v4f towardsLight) {
    SetParameter(parameters.lightDirection, towardsLight);
}
void SpecularShader::SetSurfaceNormal(v4f normal) { SetParameter(parameters.surfaceNormal, normal); }
void SpecularShader::SetEyePoint(v4f eye) { SetParameter(parameters.eyePoint, eye); }

void SpecularShader::SetPower(f32 power) {
    constexpr f32 bitsOfOne = f32(std::bit_cast<i32>(1.0f));
    SetParameter(parameters.power, {power, bitsOfOne * (1 - power), 0, scale});
}

void SpecularShader::SetScale(f32 newScale) {
    scale = newScale;
    paramsDirty = true;
}

void SpecularShader::BeginHighlights() {
    target = &RenderState::CurrentTarget();
    EmitGsRegisters({{gs::FRAME_1, target->Frame() | gs::keepColour}});
    DrawScreenStrips(gs::alpha(2, 2, 2, 2), 0);
}

void SpecularShader::SetHighlightState() {
    EmitGsRegisters({{gs::ALPHA_1, gs::blendByAlpha}, {gs::TEST_1, gs::depthGreaterOrEqual | gs::keepDepth}});
    Texture::Bind(highlightTexture);
}

void SpecularShader::EndHighlights() {
    if (!target)
        return;
    constexpr u64 addByStoredAlpha = gs::alpha(0, 2, 1, 1);
    EmitGsRegisters({{gs::FRAME_1, target->Frame()}});
    DrawScreenStrips(addByStoredAlpha, highlightColour);
    EmitGsRegisters({{gs::ALPHA_1, gs::blendByAlpha}, {gs::TEST_1, gs::depthGreaterOrEqual}});
    target = nullptr;
}

// Draws over the whole target in one piece; the view's scissor lets only its part through.
void SpecularShader::DrawScreenStrips(u64 blend, u32 abgr) const {
    const u32 left = gs::firstPlace(target->width), top = gs::firstPlace(target->height);
    EmitGsRegisters({
        {gs::ALPHA_1, blend},
        {gs::TEST_1, gs::depthAlways | gs::keepDepth},
        {gs::RGBAQ, gs::rgbaq(abgr)},
        {gs::PRIM, gs::sprite | gs::blended | gs::byUv},
        {gs::XYZ2, gs::xyz2(left, top, 0)},
        {gs::XYZ2, gs::xyz2(left + gs::fixed4(target->width), top + gs::fixed4(target->height), 0)},
    });
}

void SpecularShader::SendParameters() {
    if (std::exchange(paramsDirty, false))
        UnpackInline(&parameters, specularQuadwords, vu::specularParameters);
}

void SpecularShader::SendParametersToStream(SpadStream& stream) {
    if (std::exchange(paramsDirty, false))
        UnpackInlineToStream(&parameters, specularQuadwords, vu::specularParameters, stream);
}

void SpecularShader::EmitPacket(const void* packet) {
    SendParameters();
    corvanta::EmitPacket(*this, packet);
}

void SpecularShader::EmitPacketVariant(const void* packet, int newVariant) {
    SendParameters();
    corvanta::EmitPacketVariant(*this, packet, newVariant);
}

void SpecularShader::EmitPacketToStream(SpadStream& stream, const void* packet) {
    SendParametersToStream(stream);
    corvanta::EmitPacketToStream(*this, stream, packet);
}

void SpecularShader::EmitPacketVariantToStream(SpadStream& stream, const void* packet, int newVariant) {
    SendParametersToStream(stream);
    corvanta::EmitPacketVariantToStream(*this, stream, packet, newVariant);
}

}  // namespace corvanta
