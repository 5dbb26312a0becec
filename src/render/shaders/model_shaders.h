#pragma once

#include "core/maths/matrix.h"
#include "render/shaders/shader.h"

namespace corvanta {

// People: strips that follow two bones each, and rigid parts. The overlays mirror a round map, and need the
// object with its inverse.
class SkinShader : public Shader {
public:
    enum Mode { Deformed, DeformedOverlay, Rigid, RigidOverlay };
    static constexpr int maxBones = vu::maxBones;

    SkinShader();

    void WriteObjectHeader(const Matrix& m, const Matrix& lightDirections, const Matrix& lightColours,
                           int newMode, int newVariant, bool withInverse);
    bool SendMatrices(const Matrix* bones, int count);  // copies them; false: more than maxBones
};

// Textures a model with what it mirrors of a round map of the sky. Objects come with their inverse, vertices
// with normals; depths are exactly those of the default shader.
class EnvMapShader : public Shader {
public:
    EnvMapShader();

    // Another eye than the camera, from the next Begin on.
    bool useEyePosition = false;
    v4f eyePosition{0, 0, 0, 1};

private:
    void SendView(Viewport& viewport) override;
};

// Draws all that lies before a camera with a lens of 90 degrees into a round map.
class SphericalShader : public Shader {
public:
    enum Mode { Unlit, Lit };  // lit vertices have normals

    SphericalShader();

    void SetObjectTransform(int newMode, const Matrix& m, int newVariant);

private:
    void SendView(Viewport& viewport) override;
};

// Its views end at their edges. Its program only passes registers on.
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
