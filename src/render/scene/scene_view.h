#pragma once

#include <memory>

#include "render/scene/camera.h"
#include "render/scene/post_effect_settings.h"
#include "render/scene/viewport.h"

namespace corvanta {

class CarModel;
class StateSequence;

// One picture of a scene on the screen.
struct SceneView {
    explicit SceneView(StringRef name);
    virtual ~SceneView();

    void SetWeatherMode(int mode);  // sets `enabled` of the depth of field; 0 is off

    using MakeWeather = std::unique_ptr<PostEffectSettings> (*)(SceneView&);
    static MakeWeather makeWeather;  // set by the race's scene; without it views have no weather

    StateSequence* director = nullptr;  // steers the camera
    Viewport viewport;
    Camera camera;
    std::unique_ptr<PostEffectSettings> weather;
    v4f lookAt;
    f32 time = 0;  // scene clock, seconds
    int index = 0;
    CarModel* ownCar = nullptr;
    CarModel* followedCar = nullptr;
    u32 reducedDetail = 0;  // without people and toys
    u32 paused = 0;
    int hudVisible = 1;
    int outsideHelmet = 1;
    int visorDirt = 0;
    int televisionCameras = 0;
    int environmentMap = 0;
    int reducedRange = 0;
    int postEffectsOff = 0;
    int vorticesOff = 0;
};

}  // namespace corvanta
