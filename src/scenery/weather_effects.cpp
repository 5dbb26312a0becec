#include "scenery/weather_effects.h"

#include "effects/weather/sky.h"

namespace corvanta {

WeatherEffects::WeatherEffects(bool arcadeSky) : SceneObject(RL_Weather, updates), sky(new Sky) {
    sky->Create(int(arcadeSky ? weather->arcadeSkyType : weather->skyType), SkyWeather());
    current = this;
}

WeatherEffects::~WeatherEffects() {
    if (current == this)
        current = nullptr;
}

void WeatherEffects::Update(FrameContext*) { sky->SetWeather(SkyWeather()); }

}  // namespace corvanta
