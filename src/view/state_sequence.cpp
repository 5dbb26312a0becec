#include "view/state_sequence.h"

#include <algorithm>

#include "platform/numbers.h"
#include "render/packets/render_state.h"
#include "render/scene/scene_view.h"

namespace corvanta {

void StateSequence::Remove(const CameraController* camera) {
    std::erase_if(states, [camera](const auto& entry) { return entry.get() == camera; });
}

void StateSequence::Update(SceneView& view) {
    if (CameraController* const camera = Current())
        camera->Update(view);
}

void StateSequence::DrawEditor(SceneView& view) {
    if (CameraController* const camera = Current())
        camera->DrawEditor(view);
}

void StateSequence::Draw(SceneView& view) {
    CameraController* const camera = Current();
    if (!camera)
        return;
    RenderState::SetViewport(&view.viewport);
    camera->Draw(view);
}

void StateSequence::SelectState(HString typeId, int mode) {
    const auto found = std::ranges::find(states, typeId, &CameraController::typeId);
    if (found == states.end())
        return;
    current = size_t(found - states.begin());
    CameraController& camera = **found;
    if (mode != randomMode)
        camera.SelectMode(mode);
    else if (const int modes = camera.GetModeCount(); modes > 0)
        camera.SelectMode(platform::nextRandom() % modes);
}

void StateSequence::Next() {
    CameraController* const camera = Current();
    if (!camera || camera->NextMode())
        return;
    current = (current + 1) % states.size();
    states[current]->SelectFirstMode();
}

CameraController* StateSequence::Current() const {
    return current < states.size() ? states[current].get() : nullptr;
}

CameraMode StateSequence::GetModeId() const { return Current() ? Current()->GetModeId() : CM_None; }

int StateSequence::GetTarget() const { return Current() ? Current()->GetTarget() : -1; }

}  // namespace corvanta
