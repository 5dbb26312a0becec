#include "database/race_strategy.h"

#include <cstdio>
#include <iterator>

namespace corvanta {

// The file holds the elements of all fuel loads side by side.
RaceStrategy::RaceStrategy(StringRef track, f32 fuel) {
    const StringRef load = fuel == 0.5f ? "Strat50pc_" : fuel == 0.75f ? "Strat75pc_" : "StratFull_";
    ReadRecord(*this, "racestrategy", "Strategy/", track,
               {
                   {String(load, "MaxStops"), MaxStops},
                   {String(load, "DefaultStops"), DefaultStops},
                   {String(load, "1_StopLap_1"), plans[0].laps[0]},
                   {String(load, "2_StopLap_1"), plans[1].laps[0]},
                   {String(load, "2_StopLap_2"), plans[1].laps[1]},
                   {String(load, "3_StopLap_1"), plans[2].laps[0]},
                   {String(load, "3_StopLap_2"), plans[2].laps[1]},
                   {String(load, "3_StopLap_3"), plans[2].laps[2]},
                   {String(load, "4_StopLap_1"), plans[3].laps[0]},
                   {String(load, "4_StopLap_2"), plans[3].laps[1]},
                   {String(load, "4_StopLap_3"), plans[3].laps[2]},
                   {String(load, "4_StopLap_4"), plans[3].laps[3]},
               });
    const auto isCount = [this](i32 stops) { return stops >= 0 && stops <= std::ssize(plans); };
    if (!isCount(MaxStops) || !isCount(DefaultStops)) {
        std::printf("Strategy/%.*s.xml is damaged\n", track.length, track.text);
        MaxStops = DefaultStops = 0;
    }
    --DefaultStops;  // counted from 1 in the file
    for (int i = 0; i < std::ssize(plans); ++i)
        plans[i].count = i + 1;
}

}  // namespace corvanta
