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

constexpr f32 slidingSlipLimit = 6, standingSlipLimit = 1.2f;  // times the slip of the peak grip
constexpr f32 rollingOnset = 50;  // s/rad: rolling resistance is full from the inverse of this wheel speed on
constexpr f32 rollingHeatShare = 0.3f;
constexpr f32 blisterWear = 0.6f, blisterRate = 2.5f;  // wear from which on blisters show; more for each unit
constexpr f32 skidPerPercent = 0.004f;

// The tyre curve: the share of the peak grip for each unit of normalised slip. Beyond the peak a share
// remains, however much the tyre slides.
f32 gripBySlip(f32 squaredSlip, f32 slideGrip) {
    const f32 fading = 2 / (1 + squaredSlip);
    return squaredSlip <= 1 ? fading : slideGrip / std::sqrt(squaredSlip) + (1 - slideGrip) * fading;
}

// The share of its grip that wear leaves a tyre.
f32 gripOfWorn(const TyreModel& tyre, f32 wear) { return 1 - tyre.WearLoss * wear * wear; }

// The peak coefficient of friction: a tyre loses grip with load, away from its best temperature, and with
// wear.
f32 friction(const TyreModel& tyre, bool front, f32 load, f32 temperature, f32 wear) {
    const f32 overload = load / tyre.RefLoad - 1;
    const f32 offBest = temperature - tyre.BestTemp;
    const f32 byLoad = std::clamp(1 - tyre.LoadLoss * overload, 0.5f, 1.1f);
    const f32 byTemperature = std::max(tyre.TempFloor, 1 - tyre.TempLoss * offBest * offBest);
    return (front ? tyre.GripFront : tyre.GripRear) * byLoad * byTemperature * gripOfWorn(tyre, wear);
}

// Relaxation-length model: the slips follow the sliding speeds as the tyre rolls. At a standstill they hold
// the car as a damped spring would. Gives how much slip a change of the sliding speed makes at once, s/m.
f32 relaxSlip(TyreState& tyres, int i, const TyreModel& tyre, f32 h, f32 speed, f32 slidingLong,
              f32 slidingLat) {
    const f32 relaxationRate = h / tyre.Relaxation, lag = 1 / (1 + relaxationRate * speed);
    const f32 standing = std::max(1 - speed / standstill, 0.0f);
    const f32 damping = tyre.LowDamping * standing;
    const f32 limit = slidingSlipLimit * (1 - standing) + standingSlipLimit * standing;

    const auto relax = [=](f32& slip, f32 sliding, f32 peakSlip) {
        slip = std::clamp((slip + relaxationRate * sliding) * lag, -limit * peakSlip, limit * peakSlip);
        return (slip + damping * sliding) / peakSlip;
    };
    tyres.normalisedSlipLong[i] = relax(tyres.slipRatio[i], slidingLong, tyre.SlipLong);
    tyres.normalisedSlipLat[i] = relax(tyres.slipAngle[i], slidingLat, tyre.SlipSide);
    return relaxationRate * lag + damping;
}

}  // namespace

void CarDynamics::RollWheels(f32 h, const WheelSteps& wheels) {
    for (int i = 0; i < wheelCount; ++i) {
        const WheelStep& wheel = wheels[i];
        Traction traction;
        if (wheel.load > 0)
            traction = ApplyTyreForces(i, h, wheel);
        else
            tyres.normalisedSlipLong[i] = tyres.normalisedSlipLat[i] = 0;
        SpinWheel(i, h, wheel, traction);
    }
}

// The forces between tyre and road.
Traction CarDynamics::ApplyTyreForces(int i, f32 h, const WheelStep& wheel) {
    v4f heading = state.Forward();
    if (wheel.steer != 0)
        heading = heading * cosf(wheel.steer) + state.Right() * sinf(wheel.steer);
    heading -= wheel.normal * dot(heading, wheel.normal);
    heading *= 1 / length(heading);
    const v4f side = cross(wheel.normal, heading);
    const v4f velocity = state.VelocityAt(wheel.contact);
    const f32 along = dot(velocity, heading);

    const TyreModel& tyre = Tyres();
    const f32 slidingLong = tyre.Radius * telemetry.wheelSpeed[i] - along;
    const f32 slidingLat = -dot(velocity, side);
    const f32 response = relaxSlip(tyres, i, tyre, h, std::abs(along), slidingLong, slidingLat);

    const f32 temperature = Counts(options.tyreHeating) ? telemetry.tyreTemperature[i] : tyre.BestTemp;
    f32 peak = friction(tyre, isFront(i), wheel.load, temperature, telemetry.tyreWear[i]);
    if (telemetry.failures & punctureOf(i))
        peak *= puncturedGrip;

    // Friction circle: longitudinal and lateral slip share one grip.
    const f32 slipLong = tyres.normalisedSlipLong[i], slipLat = tyres.normalisedSlipLat[i];
    const f32 grip = wheel.load * peak * gripBySlip(slipLong * slipLong + slipLat * slipLat, tyre.SlideGrip);
    const f32 camber =
        (isFront(i) ? figures.suspension.CamberFront : figures.suspension.CamberRear) - referenceCamber;
    f32 gripLong = grip * wheel.gripLong * (1 - tyre.CamberLong * camber);
    if (slipLong < 0)
        gripLong *= tyre.BrakeGrip;
    const f32 gripLat = grip * wheel.gripLat * (1 + tyre.CamberSide * camber);

    const f32 forceLong = gripLong * slipLong, forceLat = gripLat * slipLat;
    v4f tyreForce = heading * forceLong + side * forceLat;
    if (wheel.drag != 0)
        tyreForce -= velocity * (wheel.drag * wheel.load / std::max(length(velocity), 1.0f));
    AddForce(tyreForce, wheel.contact);

    tyres.slidingWork[i] += (std::abs(forceLong * slidingLong) + std::abs(forceLat * slidingLat)) * h;
    tyres.rollingWork[i] += wheel.load * std::abs(along) * h;
    return {forceLong, gripLong * response / tyre.SlipLong * tyre.Radius};
}

// Implicit Euler step: the tyre's slip stiffness acts as further inertia.
void CarDynamics::SpinWheel(int i, f32 h, const WheelStep& wheel, Traction traction) {
    const TyreModel& tyre = Tyres();
    f32& speed = telemetry.wheelSpeed[i];
    const f32 ease = h / (tyre.WheelInertia + wheel.driveInertia + h * tyre.Radius * traction.slipStiffness);
    const f32 rolling =
        std::clamp(rollingOnset * speed, -1.0f, 1.0f) * tyre.Rolling * wheel.load * tyre.Radius;
    const f32 turned = speed + ease * (wheel.driveTorque - tyre.Radius * traction.force - rolling);
    const f32 braked = ease * BrakeTorque(i, h, wheel);
    speed = std::copysign(std::max(std::abs(turned) - braked, 0.0f), turned);

    f32& angle = telemetry.wheelAngle[i];
    angle += speed * h;
    angle -= 2 * pi * f32(platform::truncToInt(angle / pi));  // back into -pi to pi
}

f32 CarDynamics::WornGrip() const {
    f32 sum = 0;
    for (const f32 wear : telemetry.tyreWear)
        sum += gripOfWorn(Tyres(), wear);
    return sum / wheelCount;
}

void CarDynamics::WearTyres(f32 dt) {
    const TyreModel& tyre = Tyres();
    for (int i = 0; i < wheelCount; ++i) {
        f32 &temperature = telemetry.tyreTemperature[i], &wear = telemetry.tyreWear[i];
        if (Counts(options.tyreHeating)) {
            const f32 heat = tyre.HeatShare * tyres.slidingWork[i] +
                             rollingHeatShare * tyre.Rolling * tyres.rollingWork[i];
            const f32 cooling = (tyre.CoolBase + tyre.CoolSpeed * telemetry.speed) *
                                (temperature - ground.ambientTemperature);
            temperature += (heat - cooling * dt) / tyre.HeatCapacity;
        } else {
            temperature = tyre.BestTemp;
        }
        if (Counts(options.tyreWear))
            wear = std::min(wear + tyres.slidingWork[i] * megajoulesPerJoule * tyre.WearPerMJ *
                                       figures.track->TarmacTyreWearRate,
                            1.0f);
        telemetry.tyreBlister[i] = std::clamp((wear - blisterWear) * blisterRate, 0.0f, 1.0f);
    }
    tyres.slidingWork = tyres.rollingWork = {};
}

void CarDynamics::JudgeSlip() {
    telemetry.slipFlags = 0;
    for (int i = 0; i < wheelCount; ++i) {
        const f32 along = tyres.normalisedSlipLong[i], across = std::abs(tyres.normalisedSlipLat[i]);
        const f32 slip = std::hypot(along, across);
        const bool slips = slip > 1 && telemetry.speed >= slipSpeed;
        telemetry.slipAmount[i] = slips ? 100 * (slip - 1) : 0;
        telemetry.tyreSlip[i] = skidPerPercent * telemetry.slipAmount[i];
        if (slips && (across >= std::abs(along) || telemetry.wheelSpeed[i] == 0))
            telemetry.slipFlags |= slidingBit(i);
        if (slips && along > across)
            telemetry.slipFlags |= spinningBit(i);
    }
}

}  // namespace corvanta
