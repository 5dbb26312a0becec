#pragma once

#include <memory>
#include <vector>

#include "core/subscription.h"
#include "race/track_state.h"
#include "render/scene/scene_object.h"
#include "world/weather_state.h"

namespace corvanta {

class RainNoise;
class Sky;
class WeatherLayer;

// Shows the race's published weather: the sky, the rain, and drops on the views' lenses.
class WeatherEffects : public SceneObject {
public:
    WeatherEffects(bool arcadeSky, int viewCount);  // the weather must be published already
    ~WeatherEffects() override;

    void Update(FrameContext* context) override;
    void Render(SceneView* view) override;  // prepares the rain, which is drawn later

    WeatherLayer* LayerOf(int view) const;  // only the first two views have drops on their lenses

    static inline WeatherEffects* current = nullptr;

    const Subscription<WeatherState> weather;
    const Subscription<TrackState> track;
    f32 sprayLevel = 0;  // 0 to 1: how deep the camera of the last view is in another car's spray

private:
    int SkyWeather() const { return weather->kind - 1; }

    const std::unique_ptr<Sky> sky;
    const std::unique_ptr<RainNoise> rainNoise;
    std::vector<std::unique_ptr<WeatherLayer>> layers;
};

}  // namespace corvanta
