#pragma once

#include "physics/car/car_dynamics_state.h"
#include "physics/car/collision_geometry.h"
#include "physics/rigid_body.h"

namespace corvanta {

class PhysicsWorld;

// A wheel, nose or wing that can come off its car and then lies on the track. While it is on the car it isn't
// active, and its position means nothing.
class LooseBody : public RigidBody {
public:
    // Joins the current world; publishes its state under its name.
    LooseBody(StringRef name, f32 pieceMass, ContactKind contactKind);
    ~LooseBody() override;

    void ComeOff(const RigidBodyState& body, i32 groundTriangle);  // takes this state, on this triangle
    void GoBack();                                                 // onto the car
    v4f KnockAway(v4f velocity, v4f axis);  // by a car; the piece then turns about the axis
    void SubStep(f32 h);

    const ContactKind kind;  // of the contact, for a car that hits it
    PieceState piece;
    const CollisionGeometry* part = nullptr;  // owned by the car's shape; null if that lacks it
    f32 height = 0;                           // of its centre above the ground when it rests
    u32 resting = 0;
    f32 restTime = -1;  // s that it has lain still, then s at rest; below 0 it doesn't touch its own car

private:
    f32 FindGround(f32 unknown, v4f& normal);
    void Slide(f32 h, v4f normal);

    friend PhysicsWorld;
    PhysicsWorld* world = nullptr;
    const HString pieceKey;
};

}  // namespace corvanta
