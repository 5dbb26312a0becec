#include "physics/car/suspension.h"

#include <algorithm>
#include <cmath>

#include "physics/parameters/car_figures.h"

namespace corvanta {
namespace {

constexpr f32 preloadFuel = 30;     // litres with which the car stands at its reference height
constexpr f32 leastUpright = 0.3f;  // cosine between ground and body; below it the wheels carry nothing
constexpr f32 bentStrength = 0.7f;  // of a broken suspension's spring and damper

// The travel at which spring, damper, anti-roll bar and tyre are in balance at the end of the sub-step, for a
// wheel without mass. Solving it implicitly keeps stiff springs stable in long steps.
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

    // `stiffness` and `pull` come from what the wheel rests on: the tyre, the bump stop or nothing.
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

void Suspension::UseFigures() {
    const ChassisModel& chassis = figures.chassis;
    const SuspensionModel& model = figures.suspension;
    const f32 weight = (chassis.Mass + preloadFuel * chassis.FuelDensity) * gravity;
    const f32 frontShare = -chassis.RearAxle / (chassis.FrontAxle - chassis.RearAxle);
    const f32 height = chassis.AxleHeight - chassis.CgHeight + restTravel;
    for (int i = 0; i < wheelCount; ++i) {
        const bool front = isFront(i);
        const f32 load = weight * (front ? frontShare : 1 - frontShare) / 2;
        freeLength[i] = restTravel + model.RideHeight - model.RideReference +
                        load / (front ? model.SpringFront : model.SpringRear);

        const f32 side = (front ? chassis.FrontTrack : chassis.RearTrack) / 2;
        mounts[i] = {isLeft(i) ? -side : side, height, front ? chassis.FrontAxle : chassis.RearAxle, 0};
    }
}

void Suspension::FindMounts(WheelSteps& wheels) const {
    for (int i = 0; i < wheelCount; ++i)
        wheels[i].mount = body.state.position + body.state.ToWorld(mounts[i]);
}

void Suspension::ApplySprings(const TyreModel& tyre, f32 h, WheelSteps& wheels) {
    const v4f up = body.state.Up();
    f32 travels[wheelCount];
    std::ranges::copy(car.travel, travels);
    for (int i = 0; i < wheelCount; ++i) {
        WheelStep& wheel = wheels[i];
        car.load[i] = 0;
        const f32 upright = dot(up, wheel.normal);
        if (upright < leastUpright || !car.Has(1u << i))
            continue;

        const f32 height = dot(wheel.mount - wheel.ground, wheel.normal) / upright;  // along the up axis
        const f32 touching = height - tyre.Radius;  // the travel at which the tyre isn't pressed
        travels[i] = balancedTravel(figures.suspension, car, i, freeLength[i], tyre.Spring, touching, h);
        const f32 load = tyre.Spring * std::max(travels[i] - touching, 0.0f);
        const v4f contact = wheel.mount - up * height;
        body.AddForce(wheel.normal * load, contact);
        wheel.load = car.load[i] = load;
        wheel.contact = contact;
    }
    std::ranges::copy(travels, car.travel);
}

}  // namespace corvanta
