#pragma once

#include "core/subscription.h"
#include "render/scene/scene_object.h"
#include "world/weather_state.h"

namespace corvanta {

class Sky;

// Turns the race's published weather into what is seen of it.
class WeatherEffects : public SceneObject {
public:
    explicit WeatherEffects(bool arcadeSky);  // the weather is published already
    ~WeatherEffects() override;

    void Update(FrameContext* context) override;

    static inline WeatherEffects* current = nullptr;

    const Subscription<WeatherState> weather{"weather"};
    f32 sprayLevel = 0;  // 0 to 1: how deep the camera of the last view is in another car's spray

private:
    int SkyWeather() const { return weather->kind - 1; }

    Sky* const sky;  // belongs to its layer
};

}  // namespace corvanta
