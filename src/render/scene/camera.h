#pragma once

#include <vector>

#include "core/maths/matrix.h"

namespace corvanta {

class Viewport;

// A lens in the world. Its viewports follow every change at once.
class Camera {
public:
    Camera();
    ~Camera();
    Camera(const Camera&) = delete;
    Camera& operator=(const Camera&) = delete;

    void SetTransform(const Matrix& m);  // orthonormal; looks along its z axis
    void SetTransformAndFov(const Matrix& m, f32 newFov);
    void SetFieldOfView(bool widescreen, f32 angle);  // angle of the lens, before the display's corrections
    void SetLens(const Matrix& m, bool widescreen, f32 angle);  // transform and angle, which isn't limited
    void SetFov(f32 newFov);
    void SetClipRange(f32 newNear, f32 newFar);
    void SetAspect(f32 newAspect);
    void UpdateViewports();

    static constexpr f32 ordinaryFov = 0.34773904f;  // zoom 1

    static f32 GetDisplayAspect(bool widescreen);
    static f32 GetLensAspect(bool widescreen);

    Matrix transform;
    Matrix inverse;
    f32 fov = ordinaryFov;  // radians, with the display's corrections
    f32 aspect = 1;
    f32 nearClip = 0.1f;  // metres
    f32 farClip = 5000;

private:
    friend class Viewport;
    void place(const Matrix& m);
    void setAngle(bool widescreen, f32 angle);
    std::vector<Viewport*> viewports;
};

Matrix RigidInverse(const Matrix& m);  // of a rotation with a translation

}  // namespace corvanta
