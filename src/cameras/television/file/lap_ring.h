#pragma once

#include <cmath>

#include "track/track_data.h"

namespace corvanta {

// Places round the lap, counted in points of the racing line.
struct LapRing {
    static LapRing Of(const TrackData& track) { return {f32(track.racingLine->pointCount)}; }

    f32 Wrap(f32 place) const {  // 0 to below the period
        const f32 rest = place - period * std::floor(place / period);
        return rest >= 0 && rest < period ? rest : 0;
    }
    f32 Ahead(f32 from, f32 to) const { return Wrap(to - from); }
    f32 Between(f32 from, f32 to) const { return std::remainder(to - from, period); }  // the shorter way

    f32 period;
};

}  // namespace corvanta
