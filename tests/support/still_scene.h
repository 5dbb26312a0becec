#pragma once

#include "core/published.h"
#include "ui/captions/caption_atlas.h"
#include "view/scene_context.h"

namespace corvanta {

// A scene without a game, for flat things: the test sets its clock. Needs startFlatDrawing.
class StillScene : public SceneContext {
public:
    StillScene() : SceneContext({}) { CreateCaptionResources(); }
    ~StillScene() override { DeleteCaptionResources(); }

    void SetViewMode(ViewMode, bool) override {}
    void StartGridWalk() override {}
    void StopGridWalk() override {}
    void StartPodium() override {}
    void StopPodium() override {}

    Published<ServerBlock> clock;
};

}  // namespace corvanta
