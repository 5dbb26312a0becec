#pragma once

#include "cars/effects/car_shadows.h"
#include "render/scene/scene_object.h"

namespace corvanta {

// The cars' shadows in a race's layers: they are moved after the cars, and drawn before them.
class ShadowUpdateLayer : public SceneObject {
public:
    ShadowUpdateLayer() : SceneObject(RL_ShadowUpdate, updates) {}
    void Update(FrameContext*) override { g_CarShadows->Update(); }
};

class ShadowRenderLayer : public SceneObject {
public:
    ShadowRenderLayer() : SceneObject(RL_ShadowRender, renders) {}
    void Render(SceneView*) override { g_CarShadows->Draw(); }
};

}  // namespace corvanta
