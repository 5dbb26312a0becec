#pragma once

#include "platform/types.h"

namespace corvanta {

// The weather over the track. Levels from 0 to 1. All zeros stand for a dry track of unknown temperature.
struct WeatherState {
    static constexpr const char* name = "weather";

    u32 iscloudy = 0;
    u32 israining = 0;
    u32 iswet = 0;
    f32 wetlevel = 0;  // of the ground
    f32 rainlevel = 0;
    f32 cloudlevel = 0;
    f32 cloudcolourlevel = 0;
    f32 averageTemperature = 0;  // degrees Celsius
    u32 reservedA[12] = {};
    i32 kind = 0;  // 1 sunny, 2 overcast, 3 light rain, 4 heavy rain
    u32 reservedB[9] = {};
    u32 skyType = 0;
    u32 arcadeSkyType = 0;
};
static_assert(sizeof(WeatherState) == 128);

}  // namespace corvanta
