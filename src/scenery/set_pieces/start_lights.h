#pragma once

#include <array>

#include "core/subscription.h"
#include "models/skin/posed_model.h"
#include "race/track_state.h"
#include "render/scene/scene_object.h"

namespace corvanta {

// The five columns of lamps over the grid. They show the phase that the race publishes.
class StartLights : public SceneObject {
public:
    StartLights();  // at the current track's position "startlights"

    void Update(FrameContext*) override;
    void Render(SceneView*) override;  // into the current viewport

    const Matrix gantry;  // the lamps hang under its origin and shine along its z axis

private:
    struct StartLightUnit {
        SkinnedModel housing, redOff, redOn, greenOff;
        bool redLit = false;
    };

    const Subscription<TrackState> race;
    std::array<StartLightUnit, TrackState::allLamps> units;
};

}  // namespace corvanta
