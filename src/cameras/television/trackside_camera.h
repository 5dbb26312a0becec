#pragma once

#include "cameras/television/file/track_camera_record.h"
#include "render/scene/scene_view.h"

namespace corvanta {

// A lead filter: its output runs a little ahead of a moving point, as a cameraman's aim does.
class TargetPredictor {
public:
    v4f Predict(v4f position);
    void Reset() { motion = {}; }

private:
    v4f lastInput;
    f32 gain = 1;
    struct Motion {
        f32 warmUp = 1;  // falls towards 0
        int samples = 0;
        v4f sum, velocity;  // of the steps; `velocity` is the mean of the last two
        v4f estimate, offset;
    } motion;
};

// Aims a view's camera from where a trackside camera stands.
class TracksideCamera {
public:
    void Cut() { level = true; }  // to another camera
    void ResetPredictor() { predictor.Reset(); }

    void FollowShot(const TrackCameras& cameras, const TrackCameraRecord& record, f32 place, SceneView& view);
    // Follows no car.
    void RoamShot(const TrackCameras& cameras, const TrackCameraRecord& record, f32 place, SceneView& view);

    f32 LookDistance() const { return length(look - eye); }

private:
    v4f FrameGroup(const CarModel& car, v4f right);  // how far the aim moves towards a rival
    void Aim(SceneView& view, v4f up, f32 roll) const;

    f32 fieldOfView = Camera::ordinaryFov;
    v4f eye{0, 0, 0, 1}, look{0, 0, 0, 1};
    bool level = true;  // keeps the horizon level, until the camera has looked steeply up or down
    TargetPredictor predictor;

    // For a shot of the car together with a rival.
    f32 rivalMargin = 0;  // m; keeps the rival from alternating between the car ahead and the one behind
    f32 extraWidth = 0;   // m
    v4f groupOffset;
};

}  // namespace corvanta
