#pragma once

#include "ai/line_maths.h"
#include "track/bend_record.h"

namespace corvanta {

// What all drivers of a race have in common, in metres and seconds.
struct AIDriverTuning {
    explicit AIDriverTuning(bool isArcade) : arcade(isArcade), braking(isArcade ? -45.0f : -37.5f) {}

    const bool arcade;
    const f32 braking;                           // the acceleration under braking that plans assume, below 0
    static constexpr f32 latestBraking = 1.25f;  // times `braking`, when he tries to pass a player

    // The car's outline round its reference point.
    static constexpr f32 halfWidth = 0.9f, carWidth = 2 * halfWidth;
    static constexpr f32 frontOverhang = 2.8f, rearOverhang = 2.15f, carLength = frontOverhang + rearOverhang;
    static constexpr MapVector footprint[] = {{-halfWidth, frontOverhang},
                                              {halfWidth, frontOverhang},
                                              {halfWidth, -rearOverhang},
                                              {-halfWidth, -rearOverhang}};

    static constexpr f32 lateralMargin = 0.9f;  // between the car's middle and the edge of the road
    static constexpr f32 flatOutSpeed = BendRecord::flatOutSpeed;
};

// How close a driver dares to go to the speeds that the track allows. Speeds are in m/s, and the defaults are
// the best driver's.
struct AISkill {
    static constexpr int lowestLevel = -4, highestLevel = 4;
    static const AISkill& OfLevel(int level);
    static int LevelOfDifficulty(int difficulty);

    f32 Scale(f32 sectionSpeed) const;  // on a straight every driver is flat out

    static constexpr f32 topSpeed = 93;
    f32 minimumSpeed = 10;
    f32 bendSpeedFactor = 1.024f;
};

}  // namespace corvanta
