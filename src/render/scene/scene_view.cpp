#include "render/scene/scene_view.h"

#include "render/display.h"

namespace corvanta {

SceneView::MakeWeather SceneView::makeWeather;

SceneView::SceneView(StringRef name) : viewport(name) {
    viewport.x = viewport.y = 0;
    viewport.width = Display::width;
    viewport.height = Display::height;
    viewport.target = &Display::DrawTarget();
    camera.SetClipRange(0.4f, 1500);
    camera.SetFieldOfView(false, Camera::ordinaryFov);
    viewport.SetCamera(&camera);
    if (makeWeather)
        weather = makeWeather(*this);
}

SceneView::~SceneView() = default;

void SceneView::SetWeatherMode(int mode) {
    if (weather)
        weather->depthOfField.enabled = mode;
}

}  // namespace corvanta
