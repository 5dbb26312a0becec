#pragma once

#include "core/maths/matrix.h"
#include "render/shaders/shader.h"

namespace corvanta {

// Draws people: strips whose vertices follow two bones each, and rigid parts. The overlays reflect an
// environment map, and need the object's inverse.
class SkinShader : public Shader {
public:
    enum Mode { Deformed, DeformedOverlay, Rigid, RigidOverlay };
    static constexpr int maxBones = vu::maxBones;

    SkinShader();

    void WriteObjectHeader(const Matrix& m, const Matrix& lightDirections, const Matrix& lightColours,
                           int newMode, int newVariant, bool withInverse);
    bool SendMatrices(const Matrix* bones, int count);  // copies them; false: more than maxBones
};

// Textures a model with its reflection of an environment map. Objects are sent with their inverse, vertices
// with normals; depths are exactly those of the default shader.
class EnvMapShader : public Shader {
public:
    EnvMapShader();

    // An eye other than the camera's; takes effect at the next Begin.
    bool useEyePosition = false;
    v4f eyePosition{0, 0, 0, 1};

private:
    void SendView(Viewport& viewport) override;
};

// Draws everything in front of a camera with a 90-degree lens into an environment map.
class SphericalShader : public Shader {
public:
    enum Mode { Unlit, Lit };  // lit vertices have normals

    SphericalShader();

    void SetObjectTransform(int newMode, const Matrix& m, int newVariant);

private:
    void SendView(Viewport& viewport) override;
};

// Clips exactly at the view's edges, without a guard band. The program only passes registers on.
class ShadowShader : public Shader {
public:
    ShadowShader();

private:
    void SendView(Viewport& viewport) override;
};

SkinShader& GetSkinShader();
EnvMapShader& GetEnvMapShader();
SphericalShader& GetSphericalShader();
ShadowShader& GetShadowShader();

}  // namespace corvanta
