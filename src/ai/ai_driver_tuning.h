#pragma once

#include "ai/line_maths.h"
#include "track/bend_record.h"

namespace corvanta {

// What all drivers of a race have in common. Metres and seconds.
struct AIDriverTuning {
    explicit AIDriverTuning(bool isArcade) : arcade(isArcade), braking(isArcade ? -45.0f : -37.5f) {}

    const bool arcade;
    const f32 braking;                           // the acceleration that plans count on
    static constexpr f32 latestBraking = 1.25f;  // times `braking`, to get past a player

    // The car round its reference point.
    static constexpr f32 halfWidth = 0.9f, carWidth = 2 * halfWidth;
    static constexpr f32 frontOverhang = 2.8f, rearOverhang = 2.15f, carLength = frontOverhang + rearOverhang;
    static constexpr MapVector footprint[] = {{-halfWidth, frontOverhang},
                                              {halfWidth, frontOverhang},
                                              {halfWidth, -rearOverhang},
                                              {-halfWidth, -rearOverhang}};

    static constexpr f32 lateralMargin = 0.9f;  // kept from the edges
    static constexpr f32 flatOutSpeed = BendRecord::flatOutSpeed;
};

// How much of the track's speeds a driver dares to use, m/s. Without other values, all of them.
struct AISkill {
    static constexpr int lowestLevel = -4, highestLevel = 4;
    static const AISkill& OfLevel(int level);
    static int LevelOfDifficulty(int difficulty);

    f32 Scale(f32 sectionSpeed) const;  // nobody lifts on a straight

    static constexpr f32 topSpeed = 93;
    f32 minimumSpeed = 10;
    f32 bendSpeedFactor = 1.024f;
};

}  // namespace corvanta
