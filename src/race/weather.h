#pragma once

#include <array>

#include "world/component.h"
#include "world/weather_state.h"

namespace corvanta {

struct ServerOptions;
struct Track;

enum WeatherKind : i32 { Sunny = 1, Overcast, LightRain, HeavyRain };

struct WeatherData {
    static constexpr int maxSteps = 8;

    WeatherState state;  // published
    i32 stepCount = 1;
    i32 currentStep = 0;
    std::array<WeatherKind, maxSteps> forecast{};
};

// One kind of weather for each step of a forecast, such as the sessions of a weekend. Rain, clouds and the
// track's wetness follow a change smoothly.
class Weather : public WeatherData, private DataComponent {
public:
    Weather(const Track& track, const ServerOptions& options);  // draws the forecast
    ~Weather() override;

    void SetForecastStep(i32 step, bool reapply);  // reapply: the weather changes at once
    WeatherKind GetStateAtStep(i32 step) const;    // beyond the forecast, that of its last step
    WeatherKind Kind() const { return GetStateAtStep(currentStep); }
    static f32 WetnessOf(WeatherKind kind);  // of the ground, once it has lasted

    void Update();

private:
    void AfterLoad() override;
};

}  // namespace corvanta
