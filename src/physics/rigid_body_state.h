#pragma once

#include "core/maths/matrix.h"

namespace corvanta {

// Where a body is and how it moves, in the world. Published under the body's name plus ".rigidbody". This is
// the body's own state: what its owner writes here takes effect in the next step.
struct RigidBodyState {
    static constexpr f32 beyondAnyMap = 1e6f;  // m; no number of a sound state is as large

    Matrix rows;   // rotation: right, up, forward
    v4f position;  // of the centre of mass
    v4f velocity;
    v4f angularVelocity;  // rad/s
    u32 active = 0;       // while the body is simulated
    u32 solid = 1;        // only two solid bodies touch each other
    u32 reserved[2] = {};

    v4f Right() const { return rows.r0; }
    v4f Up() const { return rows.r1; }
    v4f Forward() const { return rows.r2; }
    f32 ForwardSpeed() const { return dot(velocity, Forward()); }

    v4f ToWorld(v4f direction) const {  // from the body's axes
        return Right() * direction.x + Up() * direction.y + Forward() * direction.z;
    }
    v4f ToBody(v4f direction) const {
        return {dot(direction, Right()), dot(direction, Up()), dot(direction, Forward()), 0};
    }
    bool IsSound() const;  // within the bounds of any map, with a valid rotation
    v4f VelocityAt(v4f point) const { return velocity + cross(angularVelocity, point - position); }
};
static_assert(offsetof(RigidBodyState, position) == 64 && offsetof(RigidBodyState, velocity) == 80 &&
              offsetof(RigidBodyState, angularVelocity) == 96 && offsetof(RigidBodyState, active) == 112 &&
              offsetof(RigidBodyState, solid) == 116 && sizeof(RigidBodyState) == 128);

}  // namespace corvanta
