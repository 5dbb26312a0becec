#pragma once

#include "render/scene/scene_object.h"
#include "render/scene/scene_view.h"
#include "view/state_sequence.h"

namespace corvanta {

// Lets each view's camera draw its editing aids.
class EditorLayerHook : public SceneObject {
public:
    EditorLayerHook() : SceneObject(RL_Editors, renders) {}

    void Render(SceneView* view) override {
        if (view->director)
            view->director->DrawEditor(*view);
    }
};

}  // namespace corvanta
