#pragma once

#include "cameras/television/clock_watch.h"
#include "cameras/television/trackside_camera.h"
#include "core/subscription.h"
#include "view/camera_controller.h"
#include "world/weather_state.h"

namespace corvanta {

class ReplayCameraDirector;

// Follows a view's car along the lap, and cuts between the trackside cameras that cover its place. While the
// car is in its garage, the view roams from camera to camera.
class TracksideCameraSet : public CameraController {
public:
    static constexpr StringRef typeName = "replaycameras";

    TracksideCameraSet(const TrackData& track, const ReplayCameraDirector& autoDirector);

    void Update(SceneView& view) override;
    int GetModeCount() const override { return 1; }
    CameraMode GetModeId() const override { return CM_Trackside; }
    int GetTarget() const override { return current; }

private:
    void FollowCar(bool atOnce);
    void Roam();
    void SelectBest(bool roaming);
    void EarlySwitch();
    void AutoSwitch();
    void ChooseSuccessor();
    void SetCamera(int index);
    void SetHaze(SceneView& view) const;

    const TrackCameraRecord& Record(int index) const { return cameras->records[size_t(index)]; }
    bool Covers(int index) const { return Record(index).Covers(cameras->lap, place); }
    bool CarStands() const;

    const std::shared_ptr<TrackCameras> cameras;
    const ReplayCameraDirector& director;
    const Subscription<WeatherState> weather;
    TracksideCamera camera;

    // Of this update.
    const CarModel* car = nullptr;
    f32 now = 0;

    ClockWatch clock;
    int current = -1;
    f32 place = 0;           // on the racing line; trails the car's place
    f32 roamSpeed = 0;       // points an update
    int updatesOutside = 0;  // of the present camera's window
    f32 nextRoam = 0, shotEnd = 0, holdUntil = 0;
};

}  // namespace corvanta
