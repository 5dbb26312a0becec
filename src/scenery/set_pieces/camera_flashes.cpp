#include "scenery/set_pieces/camera_flashes.h"

#include "core/maths/random.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/packets/primitive_builder.h"
#include "render/scene/scene_view.h"
#include "render/shaders/shader.h"
#include "scenery/set_pieces/crowd_place.h"

namespace corvanta {

namespace {

constexpr f32 flashLasts = 1.0f / 30;  // seconds
constexpr f32 flashHalfSide = 3;       // m
constexpr f32 flashPulledForward = 8;  // m, so that the stand doesn't cut it

// Returns seconds.
f32 drawWaitForFlash() {
    constexpr f32 pausesAbove = 0.95f;
    const f32 wait = std::lerp(0.25f, 1.0f, RandomFloat());
    return wait > pausesAbove ? wait + std::lerp(5.0f, 20.0f, RandomFloat()) : wait;
}

}  // namespace

CameraFlashes::CameraFlashes()
    : texture(LoadOwnedTexture("flags/cameraflash_new.mip", {.wrap = 0})),
      quad(MakeSquarePacket({flashHalfSide, 0, 0, 0}, {0, flashHalfSide, 0, 0})) {}

void CameraFlashes::Update(const SceneView& view, const CrowdFlareSpot& spot) {
    constexpr f32 mostDelay = 9;
    if (view.time < nextTime || --delayCount > 0)
        return;
    nextTime = view.time + drawWaitForFlash();
    delayCount = 1 + int(mostDelay * RandomFloat());
    if (const CrowdPlace place = CrowdPlace::AtRandom(spot); place.Faces(view.camera.transform.r3))
        latest = {place.position, view.time};
}

void CameraFlashes::Reset() {
    latest.reset();
    nextTime = 0;
    delayCount = 0;
}

bool CameraFlashes::IsFlashing(f32 time) const { return latest && time - latest->time < flashLasts; }

void CameraFlashes::Render(const SceneView& view) const {
    if (!texture || !IsFlashing(view.time))
        return;
    Matrix place = view.camera.transform;
    place.r3 = latest->position - place.r2 * flashPulledForward;
    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    Texture::Bind(texture.get());
    EmitGsRegisters({{gs::ALPHA_1, gs::blendByAlpha}, {gs::TEST_1, gs::depthGreater | gs::depthWhereSolid}});
    SetObjectTransform(shader, default_mode::plain, place, Shader::clipping, false);
    EmitPacket(shader, quad.get());
}

}  // namespace corvanta
