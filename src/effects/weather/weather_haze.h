#pragma once

#include <memory>

#include "core/subscription.h"
#include "effects/post/screen_post_effects.h"
#include "render/scene/scene_object.h"
#include "world/weather_state.h"

namespace corvanta {

// A view's post effects, with a fog that follows the weather by a small step in each picture.
class WeatherHazeSettings : public PostEffectSettings {
public:
    static std::unique_ptr<PostEffectSettings> Make(SceneView&) {
        return std::make_unique<WeatherHazeSettings>();
    }

    DistanceFog GetFog() override;

private:
    const Subscription<WeatherState> weather;
};

// The post effects in a race's layers.
class WeatherHaze : public SceneObject {
public:
    WeatherHaze() : SceneObject(RL_PostRender, renders) {}

    void Render(SceneView* view) override;

private:
    ScreenPostEffects effects;
};

}  // namespace corvanta
