#include "scenery/landscape/specular_highlights.h"

#include <cmath>
#include <cstdio>

#include "platform/numbers.h"
#include "render/packets/object_packets.h"
#include "render/packets/render_state.h"
#include "render/scene/camera.h"
#include "render/scene/light.h"
#include "render/scene/viewport.h"
#include "render/shaders/specular_shader.h"

namespace corvanta {

namespace {

constexpr const char* highlightFiles[LandscapeDrawRecord::highlights] = {
    "/specular1.mip", "/specular2.mip", "/specular3.mip", "/specular4.mip", "/barrierspecular.mip"};

constexpr f32 highlightElevation = 0.4f;  // its sine
constexpr f32 highlightPower = 8;
constexpr f32 eyeDistance = 20;  // metres behind the camera: the glint stretches along the road
constexpr u32 highlightColour = 0xFF808080;
constexpr v4f straightUp{0, 1, 0, 1};

// The sun's compass heading, at a fixed low elevation.
v4f towardsLowSun() {
    const Matrix& lights = LightSet::global.directionMatrix;
    v4f towards{lights.r0.x, 0, lights.r2.x, 1};
    if (towards.x == 0 && towards.z == 0) {
        std::printf("buggered up the maths somewhere\n");
        return straightUp;
    }
    towards.y =
        lengthXZ(towards) * highlightElevation / std::sqrt(1 - highlightElevation * highlightElevation);
    return platform::safeNormalise(towards);
}

}  // namespace

SpecularHighlights::SpecularHighlights(StringRef folder)
    : SceneObject(RL_Specular, renders), direction(towardsLowSun()) {
    for (size_t i = 0; i < std::size(highlightFiles); i++)
        highlightTextures[i] = LoadOwnedTexture(String(folder, highlightFiles[i]));
    current = this;
}

SpecularHighlights::~SpecularHighlights() {
    if (current == this)
        current = nullptr;
}

// Barriers stand upright, and glint only in level light.
v4f SpecularHighlights::Direction(int ofSelection) const {
    if (ofSelection != LandscapeDrawRecord::barrierHighlight)
        return direction;
    return platform::safeNormalise(v4f{direction.x, 0, direction.z, 1});
}

void SpecularHighlights::BeginPass() {
    Shader::Use(GetSpecularShader());
    GetSpecularShader().BeginHighlights();
    selection = none;
}

void SpecularHighlights::Select(int newSelection) {
    if (newSelection == selection)
        return;
    selection = newSelection;

    SpecularShader& shader = GetSpecularShader();
    const bool isBarrier = selection == LandscapeDrawRecord::barrierHighlight;
    SendTransform(shader, isBarrier ? SpecularShader::VertexNormals : SpecularShader::SurfaceNormal, Matrix(),
                  0, false);
    if (!isBarrier)
        shader.SetSurfaceNormal(straightUp);
    const Matrix& camera = RenderState::currentViewport->camera->transform;
    shader.SetHighlightTexture(highlightTextures[selection].get());
    shader.SetLightDirection(Direction(selection));
    shader.SetPower(highlightPower);
    shader.SetEyePoint(camera.r3 - eyeDistance * camera.r2);
    shader.SetHighlightState();
}

void SpecularHighlights::EndPass() {
    GetSpecularShader().SetHighlightColour(highlightColour);
    GetSpecularShader().EndHighlights();
}

}  // namespace corvanta
