#pragma once

#include "cameras/player_cam.h"
#include "view/state_sequence.h"

namespace corvanta {

class ReplayDirector;

// A player's own camera, replaced by one that looks back for as long as he asks for it.
class PlayerCameraState : public StateSequence {
public:
    PlayerCameraState(const ReplayDirector& owner, PlayerCam::Kind kind);

    void Update(SceneView& view) override;

private:
    const ReplayDirector& director;
    PlayerCam lookBack{PlayerCam::Kind::LookBack};
};

}  // namespace corvanta
