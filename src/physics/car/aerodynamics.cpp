#include "physics/car/aerodynamics.h"

#include <algorithm>
#include <cmath>

#include "physics/parameters/car_figures.h"

namespace corvanta {
namespace {

constexpr f32 lostFloorSide = 0.93f;                     // share of the floor's downforce that is left
constexpr f32 lostPartDrag = 0.05f;                      // of a nose or wing that has come off
constexpr f32 nearest = 3, farthest = 60;                // m behind another car
constexpr f32 sameWay = 0.70710678f;                     // cosine between two cars' headings
constexpr f32 wakeHalfWidth = 1.5f, wakeSpread = 0.04f;  // m, and its growth for each metre behind the car
constexpr f32 fullWakeSpeed = 40;                        // m/s
constexpr f32 wakeDownforceLoss = 0.25f, wakeDragLoss = 0.35f;

// A step away from the middle setting changes the downforce less than the drag, and costs some speed either
// way. So the best setting depends on a circuit's corners and straights.
constexpr f32 middleFrontWing = 0.011f, middleRearWing = 0.005f;
constexpr f32 stepShare = 0.15f;  // of a step's downforce
constexpr f32 stepDrag = 0.04f, stepLoss = 0.04f;

struct Wing {
    Wing(f32 gain, f32 setting, f32 middle)
        : step(gain * (setting - middle)), downforce(gain * (middle + stepShare * (setting - middle))) {}

    f32 step, downforce;
};

// How much higher the body stands than at its reference ride height.
f32 raisedBy(const CarDynamicsState& car, const TyreModel& tyre, const ChassisModel& chassis) {
    f32 height = 0;
    for (int i = 0; i < wheelCount; ++i)
        height += tyre.Radius + car.travel[i] - car.load[i] / tyre.Spring;
    return height / wheelCount - (chassis.AxleHeight + restTravel);
}

}  // namespace

f32 wakeDepth(const RigidBodyState& body, const RigidBodyState& other, f32 speedOfOther) {
    const v4f way = other.position - body.position;
    const f32 ahead = dot(way, body.Forward());
    if (ahead <= nearest || ahead >= farthest || dot(body.Forward(), other.Forward()) <= sameWay)
        return 0;
    const f32 besides = std::abs(dot(way, body.Right())) / (wakeHalfWidth + wakeSpread * ahead);
    return (1 - ahead / farthest) * (1 - besides) * std::min(1.0f, speedOfOther / fullWakeSpeed);
}

void Aerodynamics::PushBody(const TyreModel& tyre) {
    const RigidBodyState& state = body.state;
    const AeroModel& model = figures.aero;
    const ChassisModel& chassis = figures.chassis;
    const Wing front(model.FrontGain, model.FrontWing, middleFrontWing);
    const Wing rear(model.RearGain, model.RearWing, middleRearWing);
    const f32 frontWing = car.Has(Nose | FrontWing) ? front.downforce : 0;
    const f32 rearWing = car.Has(RearWing) ? rear.downforce : 0;

    const f32 forward = std::max(state.ForwardSpeed(), 0.0f);
    if (forward > 0 && state.Up().y >= 0.5f) {
        f32 floor = model.Floor * std::clamp(1 - model.RideGain * raisedBy(car, tyre, chassis), 0.5f, 1.5f);
        for (const u32 side : {LeftFloor, RightFloor})
            if (!car.Has(side))
                floor *= lostFloorSide;
        const f32 pressure = forward * forward * (1 - wakeDownforceLoss * slipstream);
        const v4f down = -state.Up() * pressure, axis = state.Forward();
        body.AddForce(down * (frontWing + model.FloorFront * floor),
                      state.position + axis * chassis.FrontAxle);
        body.AddForce(down * (rearWing + (1 - model.FloorFront) * floor),
                      state.position + axis * chassis.RearAxle);
    }

    f32 drag = model.Drag + model.WingDrag * (frontWing + rearWing);
    const f32 step = front.step + rear.step;
    drag += stepDrag * step + stepLoss * step * step;
    for (const u32 part : {Nose, FrontWing, RearWing})
        if (!car.Has(part))
            drag += lostPartDrag;
    body.AddForce(state.velocity * (-drag * (1 - wakeDragLoss * slipstream) * length(state.velocity)));
}

}  // namespace corvanta
