#pragma once

#include "physics/parameters/parameter_set.h"

namespace corvanta {

struct Driver;

// Lap times that drivers could have driven, for cars whose laps are not simulated.
struct FakeTimes {
    static const ParameterSet& Set();
    explicit FakeTimes(StringRef track);

    // Writes the times of the three sectors and of the lap. The difficulty goes from 0 to 3, the fastest; a
    // wetness of 1 is a fully wet track. The offset is added to the lap.
    void GenerateLapTime(f32* out, HString driver, HString team, i32 difficulty, f32 wetness,
                         f32 offset) const;

    // What a driver loses to the best one, as shares of a lap: on every day, and on top of that on his worst.
    f32 SkillLoss(const Driver* driver) const;
    f32 WorstDayLoss(const Driver* driver) const;

    f32 LapTime;           // of the best car on a dry track
    f32 Sector1, Sector2;  // shares of the lap
    f32 WetLoss;           // on a fully wet track; this and the next losses are shares of the lap
    f32 LevelLoss;         // one level of difficulty below the highest
    f32 LevelExponent;     // by which that loss grows with further levels; 1 adds the same for each
    f32 TeamSpread;        // for an engine without power
    f32 SkillSpread;       // for a driver without skill
    f32 SkillExponent;     // above 1 the best drivers are closer together than the others
    f32 RandomSpread;      // the largest random loss of a driver of middling consistency
};

}  // namespace corvanta
