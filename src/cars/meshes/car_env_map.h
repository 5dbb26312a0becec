#pragma once

#include <vector>

#include "render/render_target.h"
#include "render/scene/scene_object.h"
#include "render/scene/scene_view.h"
#include "render/textures/owned_texture.h"
#include "render/textures/vram_manager.h"

namespace corvanta {

// The picture that the cars' paint reflects in a race: a round map of everything above the view's car,
// redrawn before each view. It uses the screen image's memory, and borrows the top of the display's depth
// buffer.
class CarEnvMap : public SceneObject {
public:
    static constexpr int side = 128;  // texels

    CarEnvMap();
    ~CarEnvMap() override;

    void Render(SceneView* view) override;

    std::vector<SceneObject*> objects;  // drawn into the map, between the sky and the mask

private:
    VramRegion colourSurface, depthSurface;
    RenderTarget renderTarget;
    SceneView sceneView{"SphericalEnvMap"};
    OwnedTexture texture;
    const OwnedTexture maskTexture;  // may be null
};

}  // namespace corvanta
