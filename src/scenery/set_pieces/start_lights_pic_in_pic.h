#pragma once

#include "render/render_target.h"
#include "render/scene/scene_view.h"
#include "render/textures/owned_texture.h"
#include "render/textures/vram_manager.h"
#include "scenery/set_pieces/start_lights.h"

namespace corvanta {

// A close view of the start lights in the screen's corner, while their sequence runs. Only the lamps are
// drawn for each frame; what lies behind them is a picture that is taken once.
class StartLightsPicInPic : public SceneObject {
public:
    static constexpr int side = 128;   // pixels
    static constexpr int margin = 16;  // from the top and the left of the screen

    explicit StartLightsPicInPic(StartLights& shownLights);  // which must outlive it

    void PreUpdate(FrameContext*) override;
    void Update(FrameContext*) override;
    void Render(SceneView* screen) override;

private:
    static constexpr f32 widestZoom = 0.95f;

    // Where the window lies along one axis of the picture, from -1 to 1.
    struct Drift {
        f32 now = 1, target = 1;
    };

    void AimCamera();
    void CaptureBackground();
    void Fade();
    void DrawLamps();
    void DrawWindow();

    StartLights& lights;
    const Subscription<TrackState> race;
    const VramRegion surface;  // in the screen image's memory
    RenderTarget target{&surface};
    SceneView view{"StartLightsPicInPic"};
    OwnedTexture picture;     // the surface, without its alpha
    OwnedTexture background;  // null until the first frame

    int lastPhase = TrackState::noLights;
    bool shown = false;
    f32 now = 0, hiddenTime = 0;  // s, of the scene's clock
    f32 fade = 0;                 // 1 is opaque
    f32 zoom = widestZoom;        // share of the picture's side that the window shows
    Drift drift[2];               // in x and y
    u32 drawnFrames = 0;
};

}  // namespace corvanta
