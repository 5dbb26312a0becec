#include "render/shaders/model_shaders.h"

#include <cstdio>
#include <utility>

#include "platform/memory.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/scene/viewport.h"
#include "render/vu/catalogue.h"

namespace corvanta {

namespace {

platform::memory::DeviceStatic<SkinShader> skinShader;
platform::memory::DeviceStatic<EnvMapShader> envMapShader;
platform::memory::DeviceStatic<SphericalShader> sphericalShader;
platform::memory::DeviceStatic<ShadowShader> shadowShader;

}  // namespace

SkinShader& GetSkinShader() { return *skinShader; }
EnvMapShader& GetEnvMapShader() { return *envMapShader; }
SphericalShader& GetSphericalShader() { return *sphericalShader; }
ShadowShader& GetShadowShader() { return *shadowShader; }

SkinShader::SkinShader()
    : Shader("SkinShader", vu::uploadPacket(vu::Program::Skin), vu::skinEntries, {195, 416}) {}

void SkinShader::WriteObjectHeader(const Matrix& m, const Matrix& lightDirections, const Matrix& lightColours,
                                   int newMode, int newVariant, bool withInverse) {
    SendTransformAndLights(*this, m, lightDirections, lightColours, newMode, newVariant, withInverse);
}

bool SkinShader::SendMatrices(const Matrix* bones, int count) {
    if (count > maxBones) {
        static bool reported = false;
        if (!std::exchange(reported, true))
            std::printf("SkinShader: a skin has %d bones, there is room for %d\n", count, maxBones);
        return false;
    }
    if (count > 0) {
        EmitVifFlushE();
        UnpackInline(bones, 4 * count, vu::boneMatrices);
    }
    return true;
}

EnvMapShader::EnvMapShader()
    : Shader("EnvMapShader", vu::uploadPacket(vu::Program::EnvMap), vu::envMapEntries) {}

void EnvMapShader::SendView(Viewport& viewport) {
    Shader::SendView(viewport);
    const v4f eye{eyePosition.x, eyePosition.y, eyePosition.z, 1};
    if (useEyePosition)
        UnpackInline(&eye, 1, vu::cameraPosition);
}

SphericalShader::SphericalShader()
    : Shader("SphericalShader", vu::uploadPacket(vu::Program::Spherical), vu::sphericalEntries) {
    lightsPlace = vu::sphericalLights;
}

void SphericalShader::SetObjectTransform(int newMode, const Matrix& m, int newVariant) {
    corvanta::SetObjectTransform(*this, newMode == Lit ? Lit : Unlit, m, newVariant, false);
}

// The program bends the world between the camera's space and the projection, so it needs their matrices
// separately.
void SphericalShader::SendView(Viewport& viewport) {
    Shader::SendView(viewport);
    UnpackInline(&viewport.view, 4, vu::secondMatrix);
    UnpackInline(&viewport.projectionScreen, 4, vu::screenMatrix);
}

ShadowShader::ShadowShader()
    : Shader("ShadowShader", vu::uploadPacket(vu::Program::Shadow), vu::shadowEntries, {87, 468}) {}

void ShadowShader::SendView(Viewport& viewport) {
    viewport.Update(true);
    Shader::SendView(viewport);
}

}  // namespace corvanta
