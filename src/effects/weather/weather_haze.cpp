#include "effects/weather/weather_haze.h"

#include <algorithm>

#include "effects/weather/sky.h"
#include "render/scene/scene_view.h"

namespace corvanta {

namespace {

// Terms of the fog's density.
constexpr f32 clearDayDensity = 0.2f, weatherShare = 0.31f;
constexpr f32 rainTerm = 0.3f, wetTrackTerm = 0.2f, cloudFactor = 0.9f;
constexpr f32 densityStep = 0.003f, thinnestFog = 0.01f;

constexpr u32 fogWithoutSky = 0xFF808080;

}  // namespace

DistanceFog WeatherHazeSettings::GetFog() {
    const f32 murk = (weather->israining ? rainTerm : 0) + (weather->iswet ? wetTrackTerm : 0) +
                     weather->cloudlevel * cloudFactor;
    fog.density = std::clamp(murk * weatherShare + clearDayDensity, fog.density - densityStep,
                             fog.density + densityStep);
    fog.enabled = fog.density > thinnestFog;
    fog.colour = Sky::Instance() ? Sky::GetColour() : fogWithoutSky;
    return fog;
}

void WeatherHaze::Render(SceneView* view) {
    if (!view->postEffectsOff && view->weather)
        effects.Render(view->viewport, *view->weather);
}

}  // namespace corvanta
