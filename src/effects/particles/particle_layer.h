#pragma once

#include "effects/particles/particle_manager.h"
#include "render/scene/scene_object.h"
#include "render/scene/scene_view.h"

namespace corvanta {

// The particles in a race's layers. Owns their manager.
class ParticleLayer : public SceneObject {
public:
    ParticleLayer() : SceneObject(RL_Effects, renders | updates) {}

    void Render(SceneView* view) override { manager.Draw(view->viewport); }
    void Reset() override { manager.SetAllSystemsState(PS_Idle); }
    void Rewind(FrameContext*) override { Reset(); }
    void Update(FrameContext* context) override { manager.Update(context->time); }

private:
    GParticleManager manager;
};

}  // namespace corvanta
