#pragma once

#include "cars/effects/skid_marks.h"
#include "render/scene/scene_object.h"
#include "render/scene/scene_view.h"

namespace corvanta {

// The skid marks in a race's layers: they are drawn before the cars, and updated after them. Owns their
// manager.
class SkidLayers : public SceneObject {
public:
    SkidLayers() : SceneObject(RL_SkidPreCars, renders | updates) {}

    void Render(SceneView* view) override { manager.Draw(view->viewport); }
    void Reset() override { manager.Reset(); }
    void Rewind(FrameContext* context) override { manager.Rewind(context->time); }
    void Update(FrameContext* context) override { manager.BeginFrame(context->time); }

private:
    struct BehindCars : SceneObject {
        explicit BehindCars(SkidMarkManager& marks) : SceneObject(RL_SkidPostCars, updates), manager(marks) {}
        void Update(FrameContext*) override { manager.Update(); }

        SkidMarkManager& manager;
    };

    SkidMarkManager manager;
    BehindCars behindCars{manager};
};

}  // namespace corvanta
