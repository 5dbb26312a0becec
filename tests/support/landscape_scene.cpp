#include "tests/support/landscape_scene.h"

#include "platform/numbers.h"
#include "render/display.h"
#include "render/packets/render_state.h"
#include "sample/gen/circuit/events.h"
#include "scenery/landscape/specular_highlights.h"
#include "scenery/weather_effects.h"
#include "tests/support/car_scene.h"
#include "tests/support/paths.h"

namespace corvanta {

LandscapeScene::LandscapeScene(i32 weatherKind, u32 skyRegion, const std::string& track)
    : circuit(sourcePath("sample/" + samplegen::circuitFolder(track))),
      weather{.kind = weatherKind, .skyType = skyRegion} {
    if (Display::videoMode == Display::closed) {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        CarScene::StartEngine();
    }
    DataRegistry::Publish(StringRef("weather").hash(), &weather, sizeof weather);
    for (const RenderLayer layer : {RL_Background, RL_Landscape, RL_Specular, RL_Weather})
        layers.AddLayer(layer);
    view = std::make_unique<SceneView>("landscape");

    objects.Make<WeatherEffects>(false, 1);
    const std::string stem = samplegen::trackStem(track);
    landscape = Landscape::CreateForTrack(stem.c_str(), false);
    Landscape::SetDrawMode(Landscape::livelyMode);
    lights = std::make_unique<TrackLights>((stem + ".lights").c_str());
    lights->Install();
    objects.Make<SpecularHighlights>(stem.substr(0, stem.rfind('/')).c_str());
}

LandscapeScene::~LandscapeScene() {
    landscape.reset();
    objects.Clear();
    DataRegistry::Withdraw(StringRef("weather").hash());
}

void LandscapeScene::Look(Place from, Place at, f32 lensAngle) {
    const v4f eye = from.spot.on(circuit, from.height);
    Matrix camera =
        Matrix::FromDirections(platform::safeNormalise(at.spot.on(circuit, at.height) - eye), {0, 1, 0, 0});
    camera.r3 = eye;
    view->camera.SetLens(camera, false, lensAngle);
}

void LandscapeScene::Draw() {
    Display::BeginFrame(true);
    layers.UpdatePass();
    RenderState::SetViewport(&view->viewport);
    layers.Render(view.get());
    Renderer::KickDma();
    Display::Present();
    Renderer::Flush();
}

platform::testing::Frame LandscapeScene::Picture() {
    constexpr int frames = 3;  // one for the video screens to show, one to be seen, and one that presents it
    for (int i = 0; i < frames; i++)
        Draw();
    return platform::testing::frame();
}

v4f meanColour(const platform::testing::Frame& frame, platform::testing::PixelRectangle part) {
    v4f sum;
    for (u32 y = part.y; y < part.y + part.height; y++)
        for (u32 x = part.x; x < part.x + part.width; x++) {
            const u32 pixel = frame.at(x, y);
            sum += {f32(u8(pixel)), f32(u8(pixel >> 8)), f32(u8(pixel >> 16))};
        }
    return sum * (1 / f32(part.width * part.height));
}

}  // namespace corvanta
