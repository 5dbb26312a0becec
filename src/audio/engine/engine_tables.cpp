#include "audio/engine/engine_tables.h"

#include <algorithm>
#include <iterator>

#include "audio/sound_ids.h"

namespace corvanta {
namespace {

constexpr int teamEngines = 10;

struct HistoricEngine {
    int grainSamples;
    f32 topRpm, topRate;
    f32 speedLayerPeak, speedLayerRateAt100, speedLayerRateAt340;
    int upShiftUpdates, clunkPeak, popPeak;
};
constexpr HistoricEngine historicEngines[] = {
    {1232, 11000, 48000, 18000, 22000, 56000, 18, 8000, 5000},
    {1232, 18700, 48000, 18000, 20000, 70000, 16, 12000, 10000},
    {1232, 18700, 48000, 19000, 20000, 64000, 17, 12000, 15000},
    {1568, 18700, 38000, 16000, 22000, 64000, 14, 18000, 12000},
    {1680, 18700, 36000, 20000, 16000, 60000, 15, 18000, 15000},
};

DetailedEngine teamEngine(int team) {
    const int onBoard = SE_FirstTeamEngine + 2 * team;
    DetailedEngine engine{.outsideSample = onBoard + 1, .onBoardSample = onBoard};
    if (team == 4 || team == 6)
        engine.speedLayerPeak = 16000;
    if (team == 6) {
        engine.tuning.loadLayerScale = 5768;
        engine.tuning.wobbleDepth = 0;
    }
    return engine;
}

DetailedEngine historicEngine(int index) {
    const HistoricEngine& row = historicEngines[index];
    return {.outsideSample = SE_FirstHistoricEngine + index,
            .onBoardSample = SE_FirstHistoricEngine + index,
            .grainSamples = row.grainSamples,
            .layerCount = 3,
            .highShare = 0.95f,
            .lowShare = 0.55f,
            .speedLayerPeak = row.speedLayerPeak,
            .speedLayerRateAt100 = row.speedLayerRateAt100,
            .speedLayerRateAt340 = row.speedLayerRateAt340,
            .tuning = {.loadEnabled = false,
                       .topRpm = row.topRpm,
                       .topRate = row.topRate,
                       .upShiftUpdates = row.upShiftUpdates,
                       .clunkPeak = row.clunkPeak,
                       .popPeak = row.popPeak,
                       .loadLayerScale = 32768}};
}

}  // namespace

DetailedEngine detailedEngineOf(int variant) {
    if (variant < teamEngines)
        return teamEngine(std::max(variant, 0));
    return historicEngine(std::min(variant - teamEngines, int(std::size(historicEngines)) - 1));
}

// From afar a historic engine sounds like the second team's.
SimpleEngine simpleEngineOf(int variant) {
    const int base = 3 * (variant < teamEngines ? std::max(variant, 0) : 1);
    return {.lowSample = base + 1, .highSample = base + 2, .baseSample = base};
}

}  // namespace corvanta
