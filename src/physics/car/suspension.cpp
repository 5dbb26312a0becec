#include "physics/car/suspension.h"

#include "physics/car/car_dynamics.h"

namespace corvanta {
namespace {

constexpr f32 preloadFuel = 30;     // litres with which the car stands at its reference height
constexpr f32 leastUpright = 0.3f;  // cosine between ground and body from which on wheels carry
constexpr f32 bentStrength = 0.7f;  // of a broken suspension's spring and damper

// Where the hull touches the ground when wheels are missing or the car lies on its side.
struct HullPoint {
    f32 x, z;
    bool isFloor;
    int wheel;  // the nearest one, whose ground serves here too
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

// Implicit solve for a wheel without mass: it is where spring, damper, anti-roll bar and tyre are in balance
// at the end of the sub-step. That keeps stiff springs calm in long steps.
f32 balancedTravel(const SuspensionModel& model, const CarDynamicsState& car, int i, f32 freeLength,
                   f32 tyreSpring, f32 touching, f32 h) {
    const bool front = isFront(i);
    const f32 strength = car.parts & suspensionOf(i) ? 1 : bentStrength;
    const f32 spring = strength * (front ? model.SpringFront : model.SpringRear);
    const f32 bump = strength * std::abs(front ? model.BumpFront : model.BumpRear);
    const f32 rebound = strength * std::abs(front ? model.ReboundFront : model.ReboundRear);
    const f32 antiRoll = (front ? model.AntiRollFront : model.AntiRollRear) *
                         (car.travel[front ? 0 : 3] - car.travel[front ? 1 : 2]);
    const f32 push = spring * freeLength + (isLeft(i) ? -antiRoll : antiRoll);

    // What the wheel stands on pulls it to a place, with a stiffness.
    const f32 last = car.travel[i];
    f32 damper = bump / h;
    const auto balance = [&](f32 stiffness, f32 pull) {
        return (push + damper * last + pull) / (spring + damper + stiffness);
    };
    f32 travel = balance(tyreSpring, tyreSpring * touching);
    if (travel > last) {
        damper = rebound / h;
        travel = balance(tyreSpring, tyreSpring * touching);
    }
    if (travel < touching)  // in the air
        travel = std::min(balance(0, 0), touching);
    if (travel < model.TravelMin)
        travel =
            balance(tyreSpring + model.BumpStop, tyreSpring * touching + model.BumpStop * model.TravelMin);
    return std::min(travel, model.TravelMax);
}

}  // namespace

void CarDynamics::SetPreloads() {
    const ChassisModel& chassis = figures.chassis;
    const SuspensionModel& model = figures.suspension;
    const f32 weight = (chassis.Mass + preloadFuel * chassis.FuelDensity) * gravity;
    const f32 frontShare = -chassis.RearAxle / (chassis.FrontAxle - chassis.RearAxle);
    const f32 height = chassis.AxleHeight - chassis.CgHeight + restTravel;
    for (int i = 0; i < wheelCount; ++i) {
        const bool front = isFront(i);
        const f32 load = weight * (front ? frontShare : 1 - frontShare) / 2;
        suspension.freeLength[i] = restTravel + model.RideHeight - model.RideReference +
                                   load / (front ? model.SpringFront : model.SpringRear);

        const f32 side = (front ? chassis.FrontTrack : chassis.RearTrack) / 2;
        suspension.mounts[i] = {isLeft(i) ? -side : side, height,
                                front ? chassis.FrontAxle : chassis.RearAxle, 0};
    }
}

void CarDynamics::Suspend(f32 h, WheelSteps& wheels) {
    const v4f up = state.Up();
    f32 travels[wheelCount];
    std::ranges::copy(telemetry.travel, travels);
    for (int i = 0; i < wheelCount; ++i) {
        WheelStep& wheel = wheels[i];
        telemetry.load[i] = 0;
        const f32 upright = dot(up, wheel.normal);
        if (upright < leastUpright || !Has(1u << i))
            continue;

        const f32 height = dot(wheel.mount - wheel.ground, wheel.normal) / upright;  // along the up axis
        const f32 touching = height - Tyres().Radius;  // the travel at which the tyre isn't pressed
        travels[i] = balancedTravel(figures.suspension, telemetry, i, suspension.freeLength[i],
                                    Tyres().Spring, touching, h);
        const f32 load = Tyres().Spring * std::max(travels[i] - touching, 0.0f);
        const v4f contact = wheel.mount - up * height;
        AddForce(wheel.normal * load, contact);
        wheel.load = telemetry.load[i] = load;
        wheel.contact = contact;
    }
    std::ranges::copy(travels, telemetry.travel);
}

void CarDynamics::SupportHull(f32 h, const WheelSteps& wheels) {
    const f32 floorHeight = figures.suspension.RideReference - figures.chassis.CgHeight;
    for (const HullPoint& hull : hullPoints) {
        const f32 height = hull.isFloor ? floorHeight : hullTop;
        const v4f point = state.position + state.ToWorld({hull.x, height, hull.z, 0});
        const WheelStep& near = wheels[hull.wheel];
        const f32 above = dot(point - near.ground, near.normal);
        if (above >= 0)
            continue;

        const f32 depth = -above / near.normal.y;
        const v4f velocity = state.VelocityAt(point);
        const f32 support =
            std::clamp(hullStiffness * depth - hullDamping * velocity.y, 0.0f, strongestSupport);
        const f32 sliding = std::hypot(velocity.x, velocity.z);
        const f32 drag = std::min(slowFriction, platform::safeDivide(hullFriction * support, sliding));
        AddForce({-drag * velocity.x, support, -drag * velocity.z, 0}, point);

        const bool isFirstTouch = depth + velocity.y * h <= 0;
        if (hull.isFloor && isFirstTouch && -velocity.y > heardTouch) {
            telemetry.contactFlag = 1;
            telemetry.floorImpactSpeed = std::max(telemetry.floorImpactSpeed, -velocity.y);
        }
    }
}

}  // namespace corvanta
