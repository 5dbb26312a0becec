#pragma once

#include "ai/line_maths.h"

namespace corvanta {

// How far the car has come in its section. Each speed plan works it out; the driver keeps the progress of the
// plan that he follows.
struct SectionProgress {
    static constexpr i32 noSection = -1;

    f32 exitFraction = 0;                // the share of the section that is still ahead of the car
    f32 exitFractionAfterLookAhead = 0;  // the same from the point that the driver looks at
    SavedFlag nextFaster = 0;            // the next section allows more than the car's speed
    SavedFlag pastBrakingPoint = 0;      // the car has left the first points of the section behind
    SavedFlag lookAheadPastExit = 0;
    SavedFlag braking = 0;  // for the next section, until the car is in it
    i32 brakedForSection = noSection;
};

// One plan of a driver's speed, on the track or in the pits; speeds in m/s.
struct AISpeedRecord : SectionProgress {
    // `lineLength` is the section's length on the line, `laneLength` its length at the plan's offset.
    void MeasureSectionDistance(int pointsToExit, int lookAhead, f32 lineLength, f32 laneLength);

    // The distance to brake to the next section's speed, including what the car covers while it stops
    // accelerating. The deceleration is below 0.
    f32 BrakingDistance(f32 speed, f32 acceleration, f32 deceleration) const;
    void BrakeFor(int section);

    // The plan is the section's speed, which rises towards that of a faster next section. Once the driver
    // brakes for the next section, the plan is that section's speed.
    void ComputeSpeedBounds(bool exitGateAhead, f32 minimumSpeed, f32 topSpeed);

    f32 sectionSpeed = 0, nextSectionSpeed = 0;
    f32 planSpeed = 0;
};

}  // namespace corvanta
