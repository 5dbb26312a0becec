#pragma once

#include "platform/types.h"

namespace corvanta {

// The tuning that both kinds of engine sound share. Levels go up to 32768; the defaults are for the teams'
// engines.
struct EngineTuning {
    bool loadEnabled = true;
    f32 topRpm = 18700;   // of the pitch scale
    f32 topRate = 48000;  // samples a second at `topRpm`
    int upShiftUpdates = 7, downShiftUpdates = 7;
    f32 downShiftLift = 1000;  // rpm
    f32 downShiftThrottle = 1;
    int clunkPeak = 22768;
    int popPeak = 28000;
    f32 loadLayerScale = 50000;
    f32 wobbleDepth = 150;  // pitch units
};

struct DetailedEngine {
    int outsideSample, onBoardSample;  // of the effects bank
    int grainSamples = 1232;
    int layerCount = 4;
    f32 highShare = 1, lowShare = 0.8f;  // of the top revs, where the high and the low layer are loudest
    f32 speedLayerPeak = 15000;
    f32 speedLayerRateAt100 = 15000, speedLayerRateAt340 = 60000;  // samples a second, at 100 and 340 km/h
    EngineTuning tuning = {};
};

struct SimpleEngine {
    int lowSample, highSample, baseSample;  // of the car bank
    EngineTuning tuning = {.topRate = 24000, .popPeak = 32000};
};

// A variant outside a table takes the nearest row.
DetailedEngine detailedEngineOf(int variant);
SimpleEngine simpleEngineOf(int variant);

}  // namespace corvanta
