#include "physics/tyres.h"

#include "core/trigonometry.h"
#include "physics/car_dynamics.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

constexpr f32 pi = 3.14159274f;
constexpr f32 standstill = 4;  // m/s, below which the contact patch becomes a damped spring
constexpr f32 referenceCamber = 0.035f;
constexpr f32 puncturedGrip = 0.6f;
constexpr f32 slipSpeed = 1;  // m/s, from which on slip is seen and heard

}  // namespace

void CarDynamics::RollWheels(f32 h, const WheelSteps& wheels) {
    for (int i = 0; i < wheelCount; ++i) {
        const WheelStep& wheel = wheels[i];
        Traction traction;
        if (wheel.load > 0)
            traction = PushTyre(i, h, wheel);
        else
            tyres.useAlong[i] = tyres.useAcross[i] = 0;
        TurnWheel(i, h, wheel, traction);
    }
}

// The forces between tyre and road: both slips share one grip, which fades beyond its peak.
Traction CarDynamics::PushTyre(int i, f32 h, const WheelStep& wheel) {
    const TyreModel& tyre = Tyres();
    const v4f normal = wheel.normal;
    v4f heading = state.Forward();
    if (wheel.steer != 0)
        heading = heading * cosf(wheel.steer) + state.Right() * sinf(wheel.steer);
    heading -= normal * dot(heading, normal);
    heading *= 1 / length(heading);
    const v4f side = cross(normal, heading);
    const v4f velocity = state.VelocityAt(wheel.contact);
    const f32 along = dot(velocity, heading), across = dot(velocity, side);

    // The slips follow the sliding speeds over the relaxation length. At a standstill they hold the car as a
    // spring would, with some damping.
    const f32 way = h / tyre.Relaxation;
    const f32 lag = 1 + way * std::abs(along);
    const f32 standing = std::clamp(1 - std::abs(along) / standstill, 0.0f, 1.0f);
    const f32 most = 6 * (1 - standing) + 1.2f * standing;  // times the best slip
    const f32 slidingAlong = tyre.Radius * dynamics.wheelSpeed[i] - along, slidingAcross = -across;
    f32 &slipAlong = tyres.slipAlong[i], &slipAcross = tyres.slipAcross[i];
    slipAlong =
        std::clamp((slipAlong + way * slidingAlong) / lag, -most * tyre.SlipLong, most * tyre.SlipLong);
    slipAcross =
        std::clamp((slipAcross + way * slidingAcross) / lag, -most * tyre.SlipSide, most * tyre.SlipSide);
    const f32 damping = tyre.LowDamping * standing;
    const f32 useAlong = (slipAlong + damping * slidingAlong) / tyre.SlipLong;
    const f32 useAcross = (slipAcross + damping * slidingAcross) / tyre.SlipSide;
    tyres.useAlong[i] = useAlong;
    tyres.useAcross[i] = useAcross;

    const f32 use = std::sqrt(useAlong * useAlong + useAcross * useAcross) + 0.000001f;
    f32 share = 2 * use / (1 + use * use);
    if (use > 1)
        share = tyre.SlideGrip + (1 - tyre.SlideGrip) * share;
    const f32 grip = Friction(i) * wheel.load * share / use;

    const f32 camber =
        (i < 2 ? figures.suspension.CamberFront : figures.suspension.CamberRear) - referenceCamber;
    f32 gripAlong = wheel.gripAlong * (1 - tyre.CamberLong * camber);
    if (useAlong < 0)
        gripAlong *= tyre.BrakeGrip;
    const f32 gripAcross = wheel.gripAcross * (1 + tyre.CamberSide * camber);
    const f32 pushAlong = grip * gripAlong * useAlong, pushAcross = grip * gripAcross * useAcross;
    v4f push = heading * pushAlong + side * pushAcross;
    if (wheel.drag != 0)
        push -= velocity * (wheel.drag * wheel.load / std::max(length(velocity), 1.0f));
    AddForce(push, wheel.contact);

    tyres.slidingWork[i] += (std::abs(pushAlong * slidingAlong) + std::abs(pushAcross * slidingAcross)) * h;
    tyres.rollingWork[i] += wheel.load * std::abs(along) * h;
    return {pushAlong, gripAlong * grip / tyre.SlipLong * tyre.Radius * (way / lag + damping)};
}

// At the peak, by load, temperature and wear.
f32 CarDynamics::Friction(int i) const {
    const TyreModel& tyre = Tyres();
    const f32 overload = dynamics.load[i] / tyre.RefLoad - 1;
    const f32 cold = dynamics.tyreTemperature[i] - tyre.BestTemp;
    const f32 wear = dynamics.tyreWear[i];
    f32 friction =
        (i < 2 ? tyre.GripFront : tyre.GripRear) * std::clamp(1 - tyre.LoadLoss * overload, 0.5f, 1.1f);
    if (Counts(options.tyreHeating))
        friction *= std::max(tyre.TempFloor, 1 - tyre.TempLoss * cold * cold);
    if (dynamics.failures & punctureOf(i))
        friction *= puncturedGrip;
    return friction * (1 - tyre.WearLoss * wear * wear);
}

// Solved for the end of the sub-step: the road's hold on the tyre acts as further inertia.
void CarDynamics::TurnWheel(int i, f32 h, const WheelStep& wheel, Traction traction) {
    const TyreModel& tyre = Tyres();
    f32& speed = dynamics.wheelSpeed[i];
    const f32 inertiaOfWheel = tyre.WheelInertia + wheel.driveInertia + h * tyre.Radius * traction.hold;
    const f32 rolling = std::clamp(50 * speed, -1.0f, 1.0f) * tyre.Rolling * wheel.load * tyre.Radius;
    const f32 turned =
        speed + h * (wheel.driveTorque - tyre.Radius * traction.push - rolling) / inertiaOfWheel;
    const f32 braked = h * BrakeTorque(i, h, wheel) / inertiaOfWheel;
    speed = std::copysign(std::max(std::abs(turned) - braked, 0.0f), turned);

    f32& angle = dynamics.wheelAngle[i];
    angle += speed * h;
    if (std::abs(angle) > pi)
        angle -= std::copysign(2 * pi, angle);
}

void CarDynamics::WearTyres(f32 dt) {
    const TyreModel& tyre = Tyres();
    for (int i = 0; i < wheelCount; ++i) {
        f32 &temperature = dynamics.tyreTemperature[i], &wear = dynamics.tyreWear[i];
        if (Counts(options.tyreHeating)) {
            const f32 heat =
                tyre.HeatShare * tyres.slidingWork[i] + 0.3f * tyre.Rolling * tyres.rollingWork[i];
            const f32 cooling =
                (tyre.CoolBase + tyre.CoolSpeed * dynamics.speed) * (temperature - ground.ambientTemperature);
            temperature += (heat - cooling * dt) / tyre.HeatCapacity;
        } else {
            temperature = tyre.BestTemp;
        }
        if (Counts(options.tyreWear))
            wear = std::min(
                wear + tyres.slidingWork[i] * 0.000001f * tyre.WearPerMJ * figures.track->TarmacTyreWearRate,
                1.0f);
        dynamics.tyreBlister[i] = std::clamp((wear - 0.6f) * 2.5f, 0.0f, 1.0f);
    }
    tyres.slidingWork = tyres.rollingWork = {};
    SoilTyres(dt);
    JudgeSlip();
}

void CarDynamics::JudgeSlip() {
    dynamics.slipFlags = 0;
    for (int i = 0; i < wheelCount; ++i) {
        const f32 along = tyres.useAlong[i], across = std::abs(tyres.useAcross[i]);
        const f32 use = std::hypot(along, across);
        const bool slips = use > 1 && dynamics.speed >= slipSpeed;
        dynamics.slipAmount[i] = slips ? 100 * (use - 1) : 0;
        dynamics.tyreSlip[i] = 0.004f * dynamics.slipAmount[i];
        if (slips && (across >= std::abs(along) || dynamics.wheelSpeed[i] == 0))
            dynamics.slipFlags |= 0x100u << i;
        if (slips && along > across)
            dynamics.slipFlags |= 0x10u << i;
    }
}

}  // namespace corvanta
