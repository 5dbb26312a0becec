#pragma once

#include "cars/effects/skid_marks.h"
#include "render/scene/scene_object.h"
#include "render/scene/scene_view.h"

namespace corvanta {

// The skid marks' places in a race's layers: drawn before the cars, and moved behind them. Their manager
// lives as long as this does.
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
