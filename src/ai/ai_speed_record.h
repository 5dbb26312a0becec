#pragma once

#include "ai/line_maths.h"

namespace corvanta {

// What a speed plan has found out about the car's way through its section. The driver keeps that of the plan
// he follows.
struct SectionProgress {
    static constexpr i32 noSection = -1;

    f32 exitFraction = 0;                // of the section, still to go
    f32 exitFractionAfterLookAhead = 0;  // of the section, still to go from where he looks
    SavedFlag nextFaster = 0;            // than the car is
    SavedFlag pastBrakingPoint = 0;      // he has left the section's first points behind
    SavedFlag lookAheadPastExit = 0;
    SavedFlag braking = 0;  // for the next section, until that has become the current one
    i32 brakedForSection = noSection;
};

// One speed plan, on the track or in the pits; m/s.
struct AISpeedRecord : SectionProgress {
    // The section's lengths are those on the line, and at the place across the track that is planned for.
    void MeasureSectionDistance(int pointsToExit, int lookAhead, f32 lineLength, f32 laneLength);

    // To the next section's speed, with the way in which a car stops speeding up. The deceleration is below
    // 0.
    f32 BrakingDistance(f32 speed, f32 acceleration, f32 deceleration) const;
    void BrakeFor(int section);

    // The section's speed, rising towards that of a faster one; or the next one's, once he brakes for it.
    void ComputeSpeedBounds(bool exitGateAhead, f32 minimumSpeed, f32 topSpeed);

    f32 sectionSpeed = 0, nextSectionSpeed = 0;
    f32 planSpeed = 0;
};

}  // namespace corvanta
