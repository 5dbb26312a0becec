#pragma once

#include "cameras/television/clock_watch.h"
#include "cameras/television/file/lap_ring.h"
#include "view/camera_controller.h"

namespace corvanta {

class CarModel;

// A camera that travels along the track with a view's car, in shots of a few seconds that are drawn at
// random. It watches a pit stop from the pit wall.
class CarTracking : public CameraController {
public:
    static constexpr StringRef typeName = "CarTracking";

    explicit CarTracking(const TrackData& trackData);

    void Update(SceneView& view) override;
    int GetModeCount() const override { return 1; }
    bool PrevMode() override { return NextMode(); }
    bool NextMode() override;  // another shot; false, as it has only one mode
    CameraMode GetModeId() const override { return CM_ReplayEditor; }
    int GetTarget() const override { return shotKind; }

private:
    struct Placement {
        f32 along = 0;   // points of the racing line ahead of the car
        f32 height = 1;  // m
        f32 side = 0;    // 0 at the left edge of the road, 1 at the right
        f32 zoom = 1;    // share of the ordinary field of view
    };

    bool IsAtBox() const;
    v4f PlaceAtPitWall() const;
    void ChooseShot();
    f32 ShotAge() const;  // 0 at its start, 1 at its end
    f32 CarPlace() const;
    f32 StraightnessFactor() const;
    f32 TrackDistance();  // the car's place, smoothed
    v4f TrackPoint(f32 place, f32 side) const;
    void UpdateLift(v4f eye);

    const TrackData& track;
    const LapRing lap;
    const CarModel* followedCar = nullptr;

    ClockWatch clock;
    int shotKind = 0;
    f32 shotStart = 0, shotDuration = 1;  // s
    Placement from, to;
    bool watchesStop = false;

    f32 lastCarPlace = 0, smoothedPlace = 0;
    f32 lag = 0;  // steady lead of the smoothed place over the car's, which is taken off again

    size_t scanned = 0, nearestCar = 0;  // indices of the race's cars
    f32 lift = 0;                        // m; the camera's least height, so that cars pass below it
};

}  // namespace corvanta
