#include "cameras/player_camera_state.h"

#include "cameras/replay_director.h"
#include "view/scene_context.h"

namespace corvanta {

PlayerCameraState::PlayerCameraState(const ReplayDirector& owner, PlayerCam::Kind kind)
    : StateSequence("", StringRef("player").hash()), director(owner) {
    Add(std::make_shared<PlayerCam>(kind));
}

void PlayerCameraState::Update(SceneView& view) {
    SceneContext::current->SetViewMode(ViewMode::PerPlayer, false);
    if (director.Player().lookBack)
        lookBack.Update(view);
    else
        StateSequence::Update(view);
    view.televisionCameras = director.UsesTelevisionCameras();
}

}  // namespace corvanta
