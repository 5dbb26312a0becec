#include "physics/car/tyres.h"

#include "core/maths/trigonometry.h"
#include "physics/car/car_dynamics.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

constexpr f32 standstill = 4;  // m/s, below which the contact patch becomes a damped spring
constexpr f32 referenceCamber = 0.035f;
constexpr f32 puncturedGrip = 0.6f;
constexpr f32 slipSpeed = 1;  // m/s, from which on slip is seen and heard

// Of the best grip, for each unit of use. Beyond the peak a share remains, however much the tyre slides.
f32 gripByUse(f32 squaredUse, f32 slideGrip) {
    const f32 fading = 2 / (1 + squaredUse);
    return squaredUse <= 1 ? fading : slideGrip / std::sqrt(squaredUse) + (1 - slideGrip) * fading;
}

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

// The forces between tyre and road.
Traction CarDynamics::PushTyre(int i, f32 h, const WheelStep& wheel) {
    v4f heading = state.Forward();
    if (wheel.steer != 0)
        heading = heading * cosf(wheel.steer) + state.Right() * sinf(wheel.steer);
    heading -= wheel.normal * dot(heading, wheel.normal);
    heading *= 1 / length(heading);
    const v4f side = cross(wheel.normal, heading);
    const v4f velocity = state.VelocityAt(wheel.contact);
    const f32 along = dot(velocity, heading);

    const TyreModel& tyre = Tyres();
    const f32 slidingAlong = tyre.Radius * dynamics.wheelSpeed[i] - along;
    const f32 slidingAcross = -dot(velocity, side);
    const f32 response = FollowSlip(i, h, std::abs(along), slidingAlong, slidingAcross);

    // Both directions share one grip.
    const f32 useAlong = tyres.useAlong[i], useAcross = tyres.useAcross[i];
    const f32 grip =
        wheel.load * Friction(i) * gripByUse(useAlong * useAlong + useAcross * useAcross, tyre.SlideGrip);
    const f32 camber =
        (isFront(i) ? figures.suspension.CamberFront : figures.suspension.CamberRear) - referenceCamber;
    f32 gripAlong = grip * wheel.gripAlong * (1 - tyre.CamberLong * camber);
    if (useAlong < 0)
        gripAlong *= tyre.BrakeGrip;
    const f32 gripAcross = grip * wheel.gripAcross * (1 + tyre.CamberSide * camber);

    const f32 pushAlong = gripAlong * useAlong, pushAcross = gripAcross * useAcross;
    v4f push = heading * pushAlong + side * pushAcross;
    if (wheel.drag != 0)
        push -= velocity * (wheel.drag * wheel.load / std::max(length(velocity), 1.0f));
    AddForce(push, wheel.contact);

    tyres.slidingWork[i] += (std::abs(pushAlong * slidingAlong) + std::abs(pushAcross * slidingAcross)) * h;
    tyres.rollingWork[i] += wheel.load * std::abs(along) * h;
    return {pushAlong, gripAlong * response / tyre.SlipLong * tyre.Radius};
}

// The slips follow the sliding speeds over the relaxation length. At a standstill they hold the car as a
// spring would, with some damping. Gives how much slip a change of the sliding speed makes at once, s/m.
f32 CarDynamics::FollowSlip(int i, f32 h, f32 speed, f32 slidingAlong, f32 slidingAcross) {
    const TyreModel& tyre = Tyres();
    const f32 way = h / tyre.Relaxation, lag = 1 / (1 + way * speed);
    const f32 standing = std::max(1 - speed / standstill, 0.0f);
    const f32 damping = tyre.LowDamping * standing;
    const f32 most = 6 * (1 - standing) + 1.2f * standing;  // times the best slip

    const auto follow = [=](f32& slip, f32 sliding, f32 best) {
        slip = std::clamp((slip + way * sliding) * lag, -most * best, most * best);
        return (slip + damping * sliding) / best;
    };
    tyres.useAlong[i] = follow(tyres.slipAlong[i], slidingAlong, tyre.SlipLong);
    tyres.useAcross[i] = follow(tyres.slipAcross[i], slidingAcross, tyre.SlipSide);
    return way * lag + damping;
}

// At the peak, by load, temperature and wear.
f32 CarDynamics::Friction(int i) const {
    const TyreModel& tyre = Tyres();
    const f32 overload = dynamics.load[i] / tyre.RefLoad - 1;
    const f32 cold = dynamics.tyreTemperature[i] - tyre.BestTemp;
    const f32 wear = dynamics.tyreWear[i];
    f32 friction =
        (isFront(i) ? tyre.GripFront : tyre.GripRear) * std::clamp(1 - tyre.LoadLoss * overload, 0.5f, 1.1f);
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
    const f32 ease = h / (tyre.WheelInertia + wheel.driveInertia + h * tyre.Radius * traction.hold);
    const f32 rolling = std::clamp(50 * speed, -1.0f, 1.0f) * tyre.Rolling * wheel.load * tyre.Radius;
    const f32 turned = speed + ease * (wheel.driveTorque - tyre.Radius * traction.push - rolling);
    const f32 braked = ease * BrakeTorque(i, h, wheel);
    speed = std::copysign(std::max(std::abs(turned) - braked, 0.0f), turned);

    f32& angle = dynamics.wheelAngle[i];
    angle += speed * h;
    angle -= 2 * pi * f32(platform::truncToInt(angle / pi));  // back into -pi to pi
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
