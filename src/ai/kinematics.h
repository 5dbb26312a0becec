#pragma once

#include "ai/line_maths.h"

namespace corvanta {

// How a car moves, as its driver sees it from one step to the next. Speeds along the line are in points per
// second, all others in m/s.
struct Kinematics {
    // For a car that is new on its line, and has no previous step to compare with. It may be at full speed.
    static Kinematics FirstSeen(MapVector position, MapVector velocity, MapVector forward,
                                MapVector lineDirection);

    // One step later; `forward` is the car's direction. Returns the acceleration.
    MapVector Update(MapVector newPosition, MapVector forward, f32 stepTime);
    void UpdateAlongLine(f32 advance, f32 stepTime, u32 subSteps);  // `advance` is in points

    bool IsSlow() const { return forwardSpeed < 8; }

    MapVector position, velocity;
    f32 forwardSpeed = 0, forwardAcceleration = 0;
    f32 lineSpeed = 0, lineSpeedChange = 0;  // points per second; a step's change times the sub-steps
};

}  // namespace corvanta
