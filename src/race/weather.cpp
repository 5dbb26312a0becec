#include "race/weather.h"

#include <algorithm>

#include "core/data_registry.h"
#include "database/track.h"
#include "race/loaded_values.h"
#include "world/game_clock.h"
#include "world/seeded_draw.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

struct WeatherLevels {
    bool cloudy;
    f32 wet, rain, cloud, cloudColour;
};

const WeatherLevels& levelsOf(WeatherKind kind) {
    static constexpr WeatherLevels kinds[] = {
        {false, 0, 0, 0.2f, 0},          // sunny
        {true, 0, 0, 0.8f, 0.5f},        // overcast
        {true, 0.5f, 0.4f, 0.9f, 0.7f},  // light rain
        {true, 1, 1, 1, 1},              // heavy rain
    };
    return kinds[kind - Sunny];
}

// Seconds that a level takes from 0 to 1, or back.
constexpr f32 skyChangeTime = 20, soakingTime = 120, dryingTime = 600;

void moveTowards(f32& level, f32 target, f32 mostUp, f32 mostDown) {
    level = std::clamp(target, level - mostDown, level + mostUp);
}

void deriveFlags(WeatherState& state, WeatherKind kind) {
    state.israining = state.rainlevel > 0.05f;
    state.iswet = state.wetlevel > 0.1f;
    state.iscloudy = levelsOf(kind).cloudy;
    state.kind = kind;
}

WeatherKind drawFirstKind(const Track& track) {
    constexpr f32 chanceOfTheWorse = 0.3f;
    const bool isBad = SeededDraw() < track.BadWeatherBias;
    const bool isWorse = SeededDraw() < chanceOfTheWorse;
    if (isBad)
        return isWorse ? HeavyRain : LightRain;
    return isWorse ? Overcast : Sunny;
}

WeatherKind drawNextKind(const Track& track, WeatherKind last) {
    if (!(SeededDraw() < track.ChangeabilityFactor))
        return last;
    const i32 next = last + (SeededDraw() < track.BadWeatherBias ? 1 : -1);
    return WeatherKind(std::clamp<i32>(next, Sunny, HeavyRain));
}

}  // namespace

Weather::Weather(const Track& track, const ServerOptions& options)
    : DataComponent(static_cast<WeatherData*>(this), sizeof(WeatherData)) {
    const bool isChosen = options.climate >= Sunny && options.climate <= HeavyRain;
    stepCount = std::clamp(options.weatherSteps, 1, maxSteps);
    forecast.fill(isChosen ? WeatherKind(options.climate) : drawFirstKind(track));
    if (!isChosen || !options.forceClimate)
        for (int step = 1; step < stepCount; ++step)
            forecast[step] = drawNextKind(track, forecast[step - 1]);

    state.averageTemperature = track.AvgTemp;
    state.skyType = u32(track.SkyType);
    state.arcadeSkyType = u32(track.ArcadeSkyType);
    SetForecastStep(0, true);
    DataRegistry::Publish(StringRef(WeatherState::name).hash(), &state, sizeof state);
}

Weather::~Weather() { DataRegistry::Withdraw(StringRef(WeatherState::name).hash()); }

void Weather::SetForecastStep(i32 step, bool reapply) {
    currentStep = std::clamp(step, 0, stepCount - 1);
    if (!reapply)
        return;
    const WeatherLevels& levels = levelsOf(Kind());
    state.wetlevel = levels.wet;
    state.rainlevel = levels.rain;
    state.cloudlevel = levels.cloud;
    state.cloudcolourlevel = levels.cloudColour;
    deriveFlags(state, Kind());
}

WeatherKind Weather::GetStateAtStep(i32 step) const { return forecast[std::clamp(step, 0, stepCount - 1)]; }

f32 Weather::WetnessOf(WeatherKind kind) { return levelsOf(kind).wet; }

void Weather::Update() {
    const WeatherLevels& levels = levelsOf(Kind());
    const f32 dt = GameClock::Step(), skyStep = dt / skyChangeTime;
    moveTowards(state.rainlevel, levels.rain, skyStep, skyStep);
    moveTowards(state.cloudlevel, levels.cloud, skyStep, skyStep);
    moveTowards(state.cloudcolourlevel, levels.cloudColour, skyStep, skyStep);
    moveTowards(state.wetlevel, levels.wet, dt / soakingTime, dt / dryingTime);
    deriveFlags(state, Kind());
}

void Weather::AfterLoad() {
    replaceOutside(stepCount, 1, maxSteps, 1);
    replaceOutside(currentStep, 0, stepCount - 1, 0);
    for (WeatherKind& kind : forecast)
        replaceOutside(kind, Sunny, HeavyRain, Sunny);
    replaceOutside(state.kind, Sunny, HeavyRain, Kind());
    for (f32* level : {&state.wetlevel, &state.rainlevel, &state.cloudlevel, &state.cloudcolourlevel})
        replaceOutside(*level, 0, 1, 0);
    replaceOutside(state.averageTemperature, -100, 100, 0);
}

}  // namespace corvanta
