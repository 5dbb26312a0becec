#pragma once

#include "database/camera_modes.h"

namespace corvanta {

struct SceneView;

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
