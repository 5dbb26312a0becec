#pragma once

#include <optional>

#include "cars/cockpit/dirt_layer.h"
#include "models/skin/skin_resource_manager.h"
#include "render/scene/scene_object.h"

namespace corvanta {

class InCarDriver;

// The layer between an on-board camera and the scene: the helmet's edge and its visor, or a dirty lens.
class VisorOverlay : public SceneObject {
public:
    VisorOverlay() : SceneObject(RL_HUD, renders) {}

    void Render(SceneView* view) override;
    void Reset() override;

    // Shows the tear-off strip at this share of the visor's width, 0 to 1, and wipes off the dirt that it has
    // passed. Without a share there is no strip.
    void TearOff(std::optional<f32> share);

    DirtLayer visorDirt{DirtLayer::Glass::Visor};
    DirtLayer lensDirt{DirtLayer::Glass::Lens};

private:
    void DrawHelmet(const SceneView& view, const InCarDriver& driver);

    const SkinTexture tearOffTexture{"skins\\cockpit\\tga\\tearoff.tga", true};
    std::optional<f32> tearOffShare;
};

}  // namespace corvanta
