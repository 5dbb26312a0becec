#include "scenery/set_pieces/start_lights_pic_in_pic.h"

#include <algorithm>

#include "core/maths/random_range.h"
#include "effects/screen_image.h"
#include "render/display.h"
#include "render/packets/direct_drawing.h"
#include "render/packets/render_state.h"
#include "render/shaders/model_shaders.h"
#include "render/textures/image.h"
#include "render/textures/texture_pool.h"
#include "ui/draw/debug_printer.h"
#include "view/scene_context.h"

namespace corvanta {

StartLightsPicInPic::StartLightsPicInPic(StartLights& shownLights)
    : SceneObject(RL_HUD, renders | updates | preUpdates),
      lights(shownLights),
      surface{.start = g_screenImageBlock->start, .width = side, .height = side},
      picture(Renderer::textureManager->Pool().CreateRenderTexture({.bpp = 24, .height = side, .width = side},
                                                                   surface.start, {.wrap = 0})) {}

void StartLightsPicInPic::PreUpdate(FrameContext* frame) {
    if (background)
        return;
    view.time = frame->time;
    AimCamera();
    CaptureBackground();
    view.viewport.target = &target;
    view.viewport.width = view.viewport.height = side;
}

// Looks at the lamps from the grid, a little below them.
void StartLightsPicInPic::AimCamera() {
    constexpr f32 ahead = 20, below = 5, stepCloser = 5, lensSize = 1.2f;  // m
    const v4f lookAt = lights.gantry.r3 - v4f{0, 0.5f, 0, 0};
    const v4f away = lights.gantry.r2 * ahead - v4f{0, below, 0, 0};
    const f32 distance = length(away) - stepCloser;
    Matrix eye = Matrix::FromDirections(platform::safeNormalise(-away), {0, 1, 0, 0});
    eye.r3 = lookAt - eye.r2 * distance;
    view.camera.SetLens(eye, SceneContext::current->options.widescreen, lensSize / (distance - stepCloser));
}

// The landscape needs a depth buffer, so it is drawn into the display, whose frame has nothing in it yet.
void StartLightsPicInPic::CaptureBackground() {
    RenderLayers scenery;
    for (const RenderLayer behind : {RL_Background, RL_Landscape, RL_Specular, RL_Weather})
        scenery.AddLayer(behind);
    Viewport* const saved = RenderState::currentViewport;
    RenderState::SetViewport(&view.viewport);
    Shader::Use(GetDefaultShader());
    Renderer::SetBlendMode(0, Blend::ByAlpha);
    scenery.Render(&view);

    Image capture(ImageFormat::RGBA8888, side, side);
    background.reset(Renderer::CaptureFrame(capture));
    RenderState::SetViewport(saved);
    Display::BeginFrame(true);
}

void StartLightsPicInPic::Update(FrameContext* frame) {
    now = frame->time;
    constexpr f32 zoomDecay = 0.998f, closestZoom = 0.75f;  // all lamps are still in it
    zoom = std::max(closestZoom, zoom * zoomDecay);

    // An arcade start has phases but no lamps.
    const int phase = race->lightsShown ? race->lightPhase : TrackState::noLights;
    if (std::exchange(lastPhase, phase) == phase)
        return;
    if (phase == 0)
        zoom = widestZoom;
    const bool wasShown = std::exchange(shown, phase >= 0 && phase <= TrackState::allLamps);
    if (wasShown && !shown)
        hiddenTime = now;
}

void StartLightsPicInPic::Render(SceneView* screen) {
    constexpr f32 faintest = 0.05f;
    if (!background || screen->index != 0)  // the corner belongs to the first view
        return;
    Fade();
    if (fade < faintest || SceneContext::current->InReplay() || SceneContext::current->RunningCeremony())
        return;
    DrawLamps();
    DrawWindow();
}

void StartLightsPicInPic::Fade() {
    constexpr f32 easing = 0.025f, step = 0.005f;  // a frame
    constexpr f32 lingerSeconds = 2;
    if (shown)
        fade = std::min(fade + (1 - fade) * easing + step, 1.0f);
    else if (std::abs(now - hiddenTime) > lingerSeconds)
        fade = std::max(fade * (1 - easing) - step, 0.0f);
}

// The surface has no depth: each part of a lamp lies over those before it.
void StartLightsPicInPic::DrawLamps() {
    constexpr f32 lastTexel = side - 0.5f;
    DrawSpriteInStrips(
        target, side, side,
        {.x1 = side, .y1 = side, .tx1 = lastTexel, .ty1 = lastTexel, .texture = background.get()});
    Viewport* const saved = RenderState::currentViewport;
    RenderState::SetViewport(&view.viewport);
    Shader::Use(GetSkinShader());
    RenderState::ApplyViewportTarget();
    g_DebugPrinter->noDepth.Emit();
    lights.Render(&view);
    RenderState::SetViewport(saved);
    RenderState::ApplyViewportTarget();
}

// Shows a part of the picture that closes in and wanders, as if a hand held the camera.
void StartLightsPicInPic::DrawWindow() {
    constexpr u32 framesOfDrift = 32;
    constexpr f32 driftEasing = 0.01f, borderDelay = 0.2f;
    constexpr int border = 2;  // pixels
    drawnFrames++;
    for (Drift& axis : drift) {
        if (drawnFrames % framesOfDrift == 0)
            axis.target = RandomRange(-1, 1);
        axis.now += (axis.target - axis.now) * driftEasing;
    }
    const f32 size = side * zoom, centred = (side - size) / 2;
    const f32 left = centred * (1 + zoom * drift[0].now), top = centred * (1 + zoom * drift[1].now);

    constexpr f32 from = margin, to = margin + side;
    const RenderTarget& screen = Display::DrawTarget();
    const u32 black = faded(rgba(0, 0, 0, 128), std::max(fade - borderDelay, 0.0f));
    DrawSpriteInStrips(screen, screen.width, screen.height,
                       {.x0 = from - border,
                        .y0 = from - border,
                        .x1 = to + border,
                        .y1 = to + border,
                        .colour = black,
                        .blend = true});
    DrawSpriteInStrips(screen, screen.width, screen.height,
                       {from, from, to, to, left, top, left + size, top + size, picture.get(),
                        faded(rgba(127, 127, 127, 128), fade), true});
}

}  // namespace corvanta
