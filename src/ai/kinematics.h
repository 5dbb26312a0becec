#pragma once

#include "ai/line_maths.h"

namespace corvanta {

// How a car moves, as its driver sees it from one step to the next. Speeds are in m/s, unless they are along
// the line.
struct Kinematics {
    // Without a step before. The car may be at full speed, where it changes from one line to another.
    static Kinematics FirstSeen(MapVector position, MapVector velocity, MapVector forward,
                                MapVector lineDirection);

    // A step later; `forward` is the car's direction. Answers the acceleration.
    MapVector Follow(MapVector newPosition, MapVector forward, f32 stepTime);
    void FollowLine(f32 advance, f32 stepTime, u32 subSteps);  // by so many points in this step

    bool IsWalking() const { return forwardSpeed < 8; }

    MapVector position, velocity;
    f32 forwardSpeed = 0, forwardAcceleration = 0;
    f32 lineSpeed = 0, lineSpeedChange = 0;  // in points
};

}  // namespace corvanta
