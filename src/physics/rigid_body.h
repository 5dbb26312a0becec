#pragma once

#include "core/text/string_ref.h"
#include "physics/rigid_body_state.h"

namespace corvanta {

constexpr f32 gravity = 9.81f;  // m/s2

// A body moved by forces: a car, or a piece that can come off it. It publishes its state.
class RigidBody {
public:
    explicit RigidBody(StringRef name);
    virtual ~RigidBody();
    RigidBody(const RigidBody&) = delete;
    RigidBody& operator=(const RigidBody&) = delete;

    void SetSolid(bool solid) { state.solid = solid; }

    // Forces and torques add up until Integrate applies them.
    void AddForce(v4f atCentre) { force += atCentre; }
    void AddForce(v4f added, v4f point) {
        force += added;
        torque += cross(point - state.position, added);
    }
    void Integrate(f32 h);

    // Called before and after each game step. Replaces a state that makes no sense with the last sound one,
    // at rest.
    bool CheckState();  // false if it replaced the state

    u32 Order() const { return key.value; }  // among the bodies of a world; follows from the name

    RigidBodyState state;

protected:
    f32 mass = 1;
    v4f inertia{1, 1, 1, 0};  // kg m2, about the body's axes
    v4f force, torque;

private:
    const HString key;
    Matrix soundRows;
    v4f soundPosition;
};

}  // namespace corvanta
