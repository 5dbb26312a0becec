#pragma once

#include "render/scene/scene_object.h"

namespace corvanta {

class CarEffectsBudget;

// Draws all cars of a race in each view.
class CarGraphicsLayer : public SceneObject {
public:
    // Without a budget no driver is drawn.
    explicit CarGraphicsLayer(CarEffectsBudget* effectsBudget = nullptr)
        : SceneObject(RL_CarGraphics, renders | updates), budget(effectsBudget) {}

    void Render(SceneView* view) override;
    void Update(FrameContext*) override;

private:
    void DrawDrivers(SceneView& view) const;

    CarEffectsBudget* const budget;
};

}  // namespace corvanta
