#pragma once

#include <span>

#include "core/maths/matrix.h"
#include "database/fixed_car_cameras.h"
#include "view/camera_controller.h"

namespace corvanta {

class CarModel;

// The camera that rides with the view's followed car: fixed to it or chasing it, as the presets of its modes
// say.
class PlayerCam : public CameraController {
public:
    static constexpr StringRef typeName = "PlayerCam";

    // The set of modes that the camera offers.
    enum class Kind { Player, SplitScreen, OnBoard, LookBack, EveryMode };

    explicit PlayerCam(Kind kind);

    void Update(SceneView& view) override;

    void SelectMode(int index) override;  // restarts all smoothing; ignores an index without a mode
    void SelectFirstMode() override { SelectMode(0); }
    void SelectLastMode() override { SelectMode(GetModeCount() - 1); }
    int GetModeCount() const override { return int(modes.size()); }
    bool PrevMode() override;
    bool NextMode() override;
    CameraMode GetModeId() const override { return modes[size_t(current)]; }
    int GetTarget() const override { return 0; }

private:
    using Preset = FixedCarCameraPreset;

    const FixedCarCameras& CameraSet() const;
    const Preset& CurrentPreset() const;

    bool ShowsCrash();
    void Ride(SceneView& view, const Preset& preset);
    v4f KeepOverGround(v4f position, v4f centre, v4f lookAt);
    void MoveHead(Matrix& transform);

    void Chase(SceneView& view, const Preset& preset);
    void TurnChaseDirection();
    v4f ChaseOffset(const Preset& preset, f32 margin) const;

    bool KeepsToGround(const Preset& preset) const;
    bool IsOverGround(v4f point);

    const std::span<const CameraMode> modes;
    const bool filmsForTelevision;
    int current = 0;
    CarModel* followedCar = nullptr;

    v4f chaseDirection{0, 0, 1, 0};  // from the camera to the car
    f32 groundAngle = 0;             // radians that the camera is swung up by, to stay inside the barriers
    int groundHint = -1;             // triangle
    f32 headYaw = 0;                 // radians
    f32 crashTime = 0;               // when the car was last tipped; 0 outside the crash view
    f32 smoothedMotion = 0;          // m/s2 along the car's upright axis
    f32 smoothedSpeed = 0;           // m/s
};

}  // namespace corvanta
