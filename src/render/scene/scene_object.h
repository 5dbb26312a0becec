#pragma once

#include "platform/types.h"

namespace corvanta {

class SceneGroup;
struct SceneView;

// The order in which a scene is drawn.
enum RenderLayer : int {
    RL_SphericalEnvMap,
    RL_Background,
    RL_Landscape,
    RL_Specular,
    RL_OrviksSkinsSuspect,
    RL_OrviksSkins,
    RL_OrviksToys,
    RL_PitCrew,
    RL_CarLogic,
    RL_ShadowRender,
    RL_SkidPreCars,
    RL_CarGraphics,
    RL_SkidPostCars,
    RL_ShadowUpdate,
    RL_CarAccessories,
    RL_Cockpit,
    RL_Editors,
    RL_PostRender,
    RL_Effects,
    RL_Weather,
    RL_HUD,
    RL_Interface,
    renderLayers
};

struct FrameContext {
    f32 time = 0;   // scene clock, seconds
    u32 flags = 0;  // none yet
};

// Anything that is drawn or moves in a scene. It stays in its layer from construction to destruction.
class SceneObject {
public:
    // The passes that an object takes part in; all objects are reset, rewound and destroyed.
    enum Passes { renders = 1, updates = 2, preUpdates = 4 };

    SceneObject(RenderLayer ownLayer, int passes);
    virtual ~SceneObject();
    SceneObject(const SceneObject&) = delete;
    SceneObject& operator=(const SceneObject&) = delete;

    virtual void Render(SceneView*) {}
    virtual void Reset() {}                   // back to the start of the race
    virtual void Rewind(FrameContext*) {}     // the clock went back
    virtual void PreUpdate(FrameContext*) {}  // before the cameras move
    virtual void Update(FrameContext*) {}     // after the cameras have moved
    virtual void Unregister();                // leaves its layer
    virtual void Destroy();                   // its scene ends; deletes the object if a SceneGroup owns it

    void Reregister(int passes);

    const RenderLayer layer;

private:
    friend SceneGroup;
    SceneGroup* ownerGroup = nullptr;  // the group that owns the object, or null
};

}  // namespace corvanta
