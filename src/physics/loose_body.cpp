#include "physics/loose_body.h"

#include "core/data_registry.h"
#include "core/maths/trigonometry.h"
#include "database/geometry/sod_mesh.h"
#include "physics/car/car_ground.h"
#include "physics/physics_world.h"
#include "platform/numbers.h"

namespace corvanta {
namespace {

constexpr f32 rolling = 2, sliding = 7;      // m/s2, deceleration of a wheel and of other pieces
constexpr f32 spinLoss = 4, rightening = 5;  // shares of its spin and of its lean lost each second
constexpr f32 slow = 0.2f;                   // m/s
constexpr f32 untilRest = 1;                 // s

}  // namespace

LooseBody::LooseBody(StringRef name, f32 pieceMass, ContactKind contactKind)
    : RigidBody(name), kind(contactKind), world(g_PhysicsWorld), pieceKey(name.hash()) {
    mass = pieceMass;
    DataRegistry::Publish(pieceKey, &piece, sizeof piece);
    if (world)
        world->Join(*this);
}

LooseBody::~LooseBody() {
    DataRegistry::Withdraw(pieceKey);
    if (world)
        std::erase(world->looseBodies, this);
}

void LooseBody::ComeOff(const RigidBodyState& body, i32 groundTriangle) {
    state = body;
    state.active = 1;
    piece = {groundTriangle, 1};
    resting = 0;
    restTime = -1;
}

void LooseBody::GoBack() {
    state.active = 0;
    piece.loose = 0;
    resting = 0;
}

// `velocity` is that of the car that hits the piece, relative to the piece. Returns the horizontal part of
// the momentum that the piece gains.
v4f LooseBody::KnockAway(v4f velocity, v4f axis) {
    const f32 speed = length(velocity);
    const v4f gain = velocity * 1.1f;
    state.velocity += gain + v4f{0, 0.15f * speed, 0, 0};
    state.angularVelocity = axis * (0.5f * speed);
    resting = 0;
    return v4f{gain.x, 0, gain.z, 0} * mass;
}

void LooseBody::SubStep(f32 h) {
    if (!state.active || resting)
        return;
    const f32 before = state.position.y;
    AddForce({0, -mass * gravity, 0, 0});
    Integrate(h);
    v4f normal{0, 1, 0, 0};
    const f32 lowest = FindGround(before - height, normal) + height;
    if (state.position.y < lowest) {
        state.position.y = lowest;
        Slide(h, normal);
    }

    if (restTime >= 0 && length(state.velocity) >= slow) {
        restTime = 0;
        return;
    }
    restTime += h;
    if (restTime >= untilRest) {
        resting = 1;
        restTime = 0;
        state.velocity = state.angularVelocity = {};
    }
}

// The height of the ground below, or `unknown` where none is known. A body that has gone through a wall is
// put back.
f32 LooseBody::FindGround(f32 unknown, v4f& normal) {
    if (!hasGroundMesh())
        return 0;
    f32 ground = unknown;
    i32 triangle = piece.groundTriangle;
    SodEdgeContact border;
    if (triangle >= 0 && g_SodMesh->FindGround(state.position, ground, triangle, border)) {
        const v4f back{border.normal.x, 0, border.normal.z, 0};
        state.position += back * (border.distance + 0.01f);
        state.velocity -= back * (1.4f * std::min(dot(state.velocity, back), 0.0f));
        g_SodMesh->FindGround(state.position, ground, triangle, border);
    }
    if (triangle >= 0) {
        piece.groundTriangle = triangle;
        normal = g_SodMesh->Plane(triangle);
    }
    return ground;
}

void LooseBody::Slide(f32 h, v4f normal) {
    v4f& velocity = state.velocity;
    velocity.y = velocity.y < -0.5f ? velocity.y * -0.3f : 0;
    const f32 speed = std::hypot(velocity.x, velocity.z);
    const f32 loss = (kind == LooseWheel ? rolling : sliding) * h;
    const f32 left = speed > loss ? 1 - loss / speed : 0;
    velocity.x *= left;
    velocity.z *= left;
    state.angularVelocity *= 1 - spinLoss * h;

    const v4f up = state.Up();
    const v4f turn = platform::safeNormalise(cross(up, normal)) * (acosf(dot(up, normal)) * rightening * h);
    for (v4f* row : {&state.rows.r0, &state.rows.r1, &state.rows.r2})
        *row += cross(turn, *row);
}

}  // namespace corvanta
