#include "scenery/weather_effects.h"

#include <algorithm>

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "cars/effects/car_shadows.h"
#include "effects/weather/rain_noise.h"
#include "effects/weather/sky.h"
#include "effects/weather/weather_layer.h"
#include "view/scene_context.h"

namespace corvanta {

namespace {

constexpr int viewsWithDrops = 2;
constexpr f32 dropsOfFullSpray = 20;  // in a frame

// Squared metres from the car that throws up the spray.
constexpr f32 fullSprayWithin = 100, noSprayBeyond = 700;

// How deep `eye` is in a car's spray, 0 to 1. Of several cars the last one counts, and the followed car never
// does.
f32 sprayAt(v4f eye, const CarModel* followed) {
    const SceneContext* const scene = SceneContext::current;
    if (!scene)
        return 0;
    f32 closeness = 0;
    for (const CarModel* car : scene->cars) {
        if (car == followed || !car->visual->IsInSpray(eye))
            continue;
        const v4f way = car->GetVectorFrom(eye);
        closeness =
            std::clamp((noSprayBeyond - dot(way, way)) / (noSprayBeyond - fullSprayWithin), 0.0f, 1.0f);
    }
    return closeness;
}

}  // namespace

WeatherEffects::WeatherEffects(bool arcadeSky, int viewCount)
    : SceneObject(RL_Weather, renders | updates),
      sky(std::make_unique<Sky>()),
      rainNoise(std::make_unique<RainNoise>()) {
    sky->Create(int(arcadeSky ? weather->arcadeSkyType : weather->skyType), SkyWeather());
    const int layerCount = std::min(viewCount, viewsWithDrops);
    for (int view = 0; view < layerCount; view++)
        layers.push_back(std::make_unique<WeatherLayer>(layerCount, view));
    current = this;
}

WeatherEffects::~WeatherEffects() {
    if (current == this)
        current = nullptr;
}

WeatherLayer* WeatherEffects::LayerOf(int view) const {
    return size_t(view) < layers.size() ? layers[size_t(view)].get() : nullptr;
}

void WeatherEffects::Update(FrameContext*) {
    if (g_CarShadows)
        g_CarShadows->reflectionPass = weather->iswet;
    if (track->phase == RacePhase::NotStarted)  // each session begins under its own sky
        sky->ShowWeather(SkyWeather());
    else
        sky->SetWeather(SkyWeather());
    rainNoise->level = weather->israining ? weather->rainlevel : 0;
}

void WeatherEffects::Render(SceneView* view) {
    const bool sheltered = view->ownCar && view->ownCar->logic->sheltered;
    rainNoise->sheltered = sheltered;
    sprayLevel = 0;
    WeatherLayer* const lens = LayerOf(view->index);
    if (!lens)
        return;

    const bool rains = weather->israining;
    if (rains)
        sprayLevel = sprayAt(view->camera.transform.r3, view->followedCar);
    const u32 spray = u32(sprayLevel * dropsOfFullSpray);
    lens->SetRain(rains && !sheltered, rains ? weather->rainlevel : 0);
    lens->dropLevel = rains ? weather->wetlevel : 0;
    lens->sprayLevel = f32(spray);
    lens->AddSpray(spray);
}

}  // namespace corvanta
