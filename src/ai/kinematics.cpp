#include "ai/kinematics.h"

namespace corvanta {

Kinematics Kinematics::FirstSeen(MapVector position, MapVector velocity, MapVector forward,
                                 MapVector lineDirection) {
    return {.position = position,
            .velocity = velocity,
            .forwardSpeed = forward.Dot(velocity),
            .lineSpeed = lineDirection.Dot(velocity)};
}

// The limits are what a car can do by itself. A jump beyond them, as in a crash, comes through gradually.
MapVector Kinematics::Update(MapVector newPosition, MapVector forward, f32 stepTime) {
    constexpr f32 hardestBraking = -56.284f, hardestAcceleration = 20.7546f;  // m/s2
    const f32 rate = 1 / stepTime;
    const MapVector newVelocity = (newPosition - position) * rate;
    const MapVector acceleration = (newVelocity - velocity) * rate;
    position = newPosition;
    velocity = newVelocity;
    forwardAcceleration = std::clamp(forward.Dot(acceleration), hardestBraking, hardestAcceleration);
    forwardSpeed = std::clamp(forward.Dot(velocity), forwardSpeed + hardestBraking * stepTime,
                              forwardSpeed + hardestAcceleration * stepTime);
    return acceleration;
}

void Kinematics::UpdateAlongLine(f32 advance, f32 stepTime, u32 subSteps) {
    const f32 newSpeed = advance * (1 / stepTime);
    lineSpeedChange = (newSpeed - lineSpeed) * f32(subSteps);
    lineSpeed = newSpeed;
}

}  // namespace corvanta
