#pragma once

#include "render/scene/scene_object.h"

namespace corvanta {

// Draws all cars of a race in each view.
class CarGraphicsLayer : public SceneObject {
public:
    CarGraphicsLayer() : SceneObject(RL_CarGraphics, renders | updates) {}

    void Render(SceneView* view) override;
};

}  // namespace corvanta
