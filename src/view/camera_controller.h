#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

struct SceneView;

// One numbering names the modes of all cameras. It is also the index of a mode's preset in FixedCarCameras.
enum CameraMode : i32 {
    CM_None = -1,
    CM_ExteriorA,
    CM_Nose,
    CM_Ground,
    CM_TVPod,
    CM_Rear,
    CM_Lookback,
    CM_ExteriorB,
    CM_TopDown,
    CM_Driver,
    CM_Nose2P,
    CM_TVPod2P,
    CM_ExteriorA2P,
    CM_Rear2P,
    CM_Lookback2P,
    CM_Chase,
    CM_FullScreen,
    CM_ForceBased,
    CM_Inertial,
    CM_CockpitLeft,
    CM_CockpitRight,
    CM_NoseLookback,
    CM_RearWing,
    CM_NoseSide,
    CM_AirIntakeLeft,
    CM_AirIntakeRight,
    CM_WheelHub,
    CM_FuelPoint,
    CM_SteeringWheel,
    CM_Cockpit2P,
    CM_Trackside,
    CM_ReplayEditor,  // the tracking and the cinematic cameras
    CM_Rail,
    cameraModes = 34
};

extern const char* const CameraModeNames[cameraModes];  // null for the last two

// Sets the place, lens and clip range of a view's camera once a frame. It may offer several modes.
class CameraController {
public:
    explicit CameraController(HString type) : typeId(type) {}
    virtual ~CameraController() = default;
    CameraController(const CameraController&) = delete;
    CameraController& operator=(const CameraController&) = delete;

    virtual void Update(SceneView& view) = 0;
    virtual void DrawEditor(SceneView&) {}
    virtual void Draw(SceneView&) {}

    virtual void SelectMode(int /*index*/) {}
    virtual void SelectFirstMode() {}
    virtual void SelectLastMode() {}
    virtual int GetModeCount() const { return 0; }
    virtual bool PrevMode() { return false; }  // false at its first mode
    virtual bool NextMode() { return false; }  // false at its last

    // When either changes, the picture has cut.
    virtual CameraMode GetModeId() const { return CM_None; }
    virtual int GetTarget() const { return -1; }  // the number of its shot

    const HString typeId;  // hash of its class's type name
    bool cut = false;      // the picture jumps in this frame
};

}  // namespace corvanta
