#include "physics/car/hull.h"

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"

namespace corvanta {
namespace {

// A point where the hull can touch the ground.
struct HullPoint {
    f32 x, z;
    bool isFloor;
    int wheel;  // the nearest one, whose ground is used here too
};
constexpr HullPoint hullPoints[] = {
    {-0.7f, 2.3f, true, 0},   {0.7f, 2.3f, true, 1},   {0.7f, -1.9f, true, 2},   {-0.7f, -1.9f, true, 3},
    {-0.35f, 0.3f, false, 0}, {0.35f, 0.3f, false, 1}, {0.35f, -0.9f, false, 2}, {-0.35f, -0.9f, false, 3},
};
constexpr f32 hullTop = 0.65f;           // above the centre of mass
constexpr f32 hullStiffness = 200000;    // N/m
constexpr f32 hullDamping = 9000;        // N s/m
constexpr f32 strongestSupport = 60000;  // N
constexpr f32 hullFriction = 0.5f;
constexpr f32 slowFriction = 4000;  // N s/m
constexpr f32 heardTouch = 0.5f;    // m/s

}  // namespace

void supportHull(f32 floorHeight, const WheelSteps& wheels, RigidBody& body, CarDynamicsState& car, f32 h) {
    for (const HullPoint& hull : hullPoints) {
        const f32 height = hull.isFloor ? floorHeight : hullTop;
        const v4f point = body.state.position + body.state.ToWorld({hull.x, height, hull.z, 0});
        const WheelStep& near = wheels[hull.wheel];
        const f32 above = dot(point - near.ground, near.normal);
        if (above >= 0)
            continue;

        const f32 depth = -above / near.normal.y;
        const v4f velocity = body.state.VelocityAt(point);
        const f32 support =
            std::clamp(hullStiffness * depth - hullDamping * velocity.y, 0.0f, strongestSupport);
        const f32 sliding = std::hypot(velocity.x, velocity.z);
        const f32 drag = std::min(slowFriction, platform::safeDivide(hullFriction * support, sliding));
        body.AddForce({-drag * velocity.x, support, -drag * velocity.z, 0}, point);

        const bool isFirstTouch = depth + velocity.y * h <= 0;
        if (hull.isFloor && isFirstTouch && -velocity.y > heardTouch) {
            car.contactFlag = 1;
            car.floorImpactSpeed = std::max(car.floorImpactSpeed, -velocity.y);
        }
    }
}

}  // namespace corvanta
