#include "render/scene/camera.h"

#include <algorithm>
#include <cmath>

#include "core/maths/trigonometry.h"
#include "render/display.h"
#include "render/packets/render_state.h"
#include "render/scene/viewport.h"

namespace corvanta {

namespace {

constexpr i32 ntsc = 2;
constexpr f32 wide = 1.3333334f;
constexpr f32 narrowestLens = 0.001f, widestLens = pi / 2;

}  // namespace

Camera::Camera() { viewports.reserve(4); }

Camera::~Camera() {
    for (Viewport* viewport : viewports)
        viewport->camera = nullptr;
}

void Camera::SetTransform(const Matrix& m) {
    place(m);
    UpdateViewports();
}

void Camera::SetTransformAndFov(const Matrix& m, f32 newFov) {
    fov = newFov;
    SetTransform(m);
}

void Camera::SetFieldOfView(bool widescreen, f32 angle) {
    setAngle(widescreen, std::clamp(angle, narrowestLens, widestLens));
    UpdateViewports();
}

void Camera::SetLens(const Matrix& m, bool widescreen, f32 angle) {
    place(m);
    setAngle(widescreen, angle);
    UpdateViewports();
}

void Camera::SetFov(f32 newFov) {
    fov = newFov;
    UpdateViewports();
}

void Camera::SetClipRange(f32 newNear, f32 newFar) {
    nearClip = newNear;
    farClip = newFar;
    UpdateViewports();
}

void Camera::SetAspect(f32 newAspect) {
    aspect = newAspect;
    UpdateViewports();
}

void Camera::UpdateViewports() {
    for (Viewport* viewport : viewports)
        if (viewport->active)
            RenderState::SetViewport(viewport);  // the current shader follows too
        else
            viewport->Update(false);
}

f32 Camera::GetDisplayAspect(bool widescreen) {
    f32 ratio = Display::outputMode == ntsc ? 0.9f : 1.0666667f;
    if (Display::width == 512)
        ratio *= 1.25f;
    return widescreen ? ratio * wide : ratio;
}

f32 Camera::GetLensAspect(bool widescreen) {
    const f32 ratio = Display::outputMode == ntsc ? 1.0666667f : 1.0f;
    return (widescreen ? ratio * wide : ratio) * wide;
}

void Camera::place(const Matrix& m) {
    transform = m;
    inverse = RigidInverse(m);
}

void Camera::setAngle(bool widescreen, f32 angle) {
    aspect = GetDisplayAspect(widescreen);
    fov = atan2f(std::tan(angle) * GetLensAspect(widescreen), 1);
}

Matrix RigidInverse(const Matrix& m) {
    return {.r0 = {m.r0.x, m.r1.x, m.r2.x, 0},
            .r1 = {m.r0.y, m.r1.y, m.r2.y, 0},
            .r2 = {m.r0.z, m.r1.z, m.r2.z, 0},
            .r3 = {-dot(m.r3, m.r0), -dot(m.r3, m.r1), -dot(m.r3, m.r2), 1}};
}

}  // namespace corvanta
