#include "ai/ai_speed_record.h"

namespace corvanta {

void AISpeedRecord::MeasureSectionDistance(int pointsToExit, int lookAhead, f32 lineLength, f32 laneLength) {
    exitFraction = f32(pointsToExit) / std::max(lineLength, 1.0f);
    exitFractionAfterLookAhead = f32(std::max(pointsToExit - lookAhead, 0)) / std::max(laneLength, 1.0f);
}

f32 AISpeedRecord::BrakingDistance(f32 speed, f32 acceleration, f32 deceleration) const {
    const f32 gain = std::max(acceleration, 0.0f), time = gain / -deceleration;
    return speed * time + 0.5f * gain * time * time +
           KinematicDistance(speed, nextSectionSpeed, deceleration);
}

void AISpeedRecord::BrakeFor(int section) {
    braking = true;
    brakedForSection = section;
}

void AISpeedRecord::ComputeSpeedBounds(bool exitGateAhead, f32 minimumSpeed, f32 topSpeed) {
    planSpeed = braking ? nextSectionSpeed : sectionSpeed;
    if (!braking && nextFaster) {
        const bool seesTheExit = exitGateAhead && lookAheadPastExit;
        const f32 toGo = seesTheExit ? exitFractionAfterLookAhead : exitFraction;
        planSpeed = std::max((nextSectionSpeed - sectionSpeed) * (1 - toGo) + sectionSpeed, sectionSpeed);
        if (seesTheExit && pastBrakingPoint)
            planSpeed = std::max(planSpeed, nextSectionSpeed);
    }
    planSpeed = std::max(minimumSpeed, std::min(planSpeed, topSpeed));
}

}  // namespace corvanta
