#pragma once

#include <memory>
#include <vector>

#include "view/camera_controller.h"

namespace corvanta {

// Cameras in an order. One of them is current and steers the view. Sequences may share a camera, and a
// sequence may hold one twice. An empty sequence does nothing.
class StateSequence {
public:
    static constexpr int randomMode = -1;

    StateSequence(StringRef displayName, HString identifier) : name(displayName), nameHash(identifier) {}
    virtual ~StateSequence() = default;

    void Add(std::shared_ptr<CameraController> camera) { states.push_back(std::move(camera)); }
    void Remove(const CameraController* camera);  // all its entries; the current index stays

    virtual void Update(SceneView& view);
    virtual void DrawEditor(SceneView& view);
    virtual void Draw(SceneView& view);

    void SelectState(HString typeId, int mode);  // the first camera of that type, if there is one
    void Next();                                 // the camera's next mode, or the next camera's first

    CameraController* Current() const;  // null without one
    CameraMode GetModeId() const;
    int GetTarget() const;

    const StringRef name;  // a literal
    const HString nameHash;

private:
    std::vector<std::shared_ptr<CameraController>> states;
    size_t current = 0;
};

}  // namespace corvanta
