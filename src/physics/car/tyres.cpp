#include "physics/car/tyres.h"

#include <algorithm>
#include <cmath>

#include "core/maths/trigonometry.h"
#include "physics/car/car_ground.h"
#include "physics/car/failures.h"
#include "physics/parameters/car_parameters.h"

namespace corvanta {
namespace {

constexpr f32 standstill = 4;  // m/s, below which the contact patch becomes a damped spring
constexpr f32 referenceCamber = 0.035f;
constexpr f32 puncturedGrip = 0.6f;
constexpr f32 slipSpeed = 1;     // m/s, below which slip is neither seen nor heard
constexpr f32 soilingSpeed = 2;  // m/s, above which tyres pick up dirt and grass

constexpr f32 slidingSlipLimit = 6, standingSlipLimit = 1.2f;  // times the slip of the peak grip
constexpr f32 rollingOnset = 50;  // s/rad; the inverse of the wheel speed at which rolling resistance is full
constexpr f32 rollingHeatShare = 0.3f;
constexpr f32 blisterWear = 0.6f, blisterRate = 2.5f;  // wear at which blisters appear; growth for each unit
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
// the car as a damped spring would. Returns how much slip a change of the sliding speed makes at once, s/m.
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

Traction Tyres::Grip(const TyreModel& tyre, int i, const WheelStep& wheel, f32 h) {
    if (!(wheel.load > 0)) {
        state.normalisedSlipLong[i] = state.normalisedSlipLat[i] = 0;
        return {};
    }
    v4f heading = body.state.Forward();
    if (wheel.steer != 0)
        heading = heading * cosf(wheel.steer) + body.state.Right() * sinf(wheel.steer);
    heading -= wheel.normal * dot(heading, wheel.normal);
    heading *= 1 / length(heading);
    const v4f side = cross(wheel.normal, heading);
    const v4f velocity = body.state.VelocityAt(wheel.contact);
    const f32 along = dot(velocity, heading);

    const f32 slidingLong = tyre.Radius * car.wheelSpeed[i] - along;
    const f32 slidingLat = -dot(velocity, side);
    const f32 response = relaxSlip(state, i, tyre, h, std::abs(along), slidingLong, slidingLat);

    const f32 temperature = rules.tyreHeating ? car.tyreTemperature[i] : tyre.BestTemp;
    f32 peak = friction(tyre, isFront(i), wheel.load, temperature, car.tyreWear[i]);
    if (car.failures & punctureOf(i))
        peak *= puncturedGrip;

    // Friction circle: longitudinal and lateral slip share one grip.
    const f32 slipLong = state.normalisedSlipLong[i], slipLat = state.normalisedSlipLat[i];
    const f32 grip = wheel.load * peak * gripBySlip(slipLong * slipLong + slipLat * slipLat, tyre.SlideGrip);
    const f32 camber = (isLeft(i) ? -car.camber[i] : car.camber[i]) - referenceCamber;
    f32 gripLong = grip * wheel.gripLong * (1 - tyre.CamberLong * camber);
    if (slipLong < 0)
        gripLong *= tyre.BrakeGrip;
    const f32 gripLat = grip * wheel.gripLat * (1 + tyre.CamberSide * camber);

    const f32 forceLong = gripLong * slipLong, forceLat = gripLat * slipLat;
    v4f tyreForce = heading * forceLong + side * forceLat;
    if (wheel.drag != 0)
        tyreForce -= velocity * (wheel.drag * wheel.load / std::max(length(velocity), 1.0f));
    body.AddForce(tyreForce, wheel.contact);

    state.slidingWork[i] += (std::abs(forceLong * slidingLong) + std::abs(forceLat * slidingLat)) * h;
    state.rollingWork[i] += wheel.load * std::abs(along) * h;
    return {forceLong, gripLong * response / tyre.SlipLong * tyre.Radius};
}

// Implicit Euler step: the tyre's slip stiffness acts as further inertia.
void Tyres::Spin(const TyreModel& tyre, int i, const WheelStep& wheel, Traction traction, f32 braking,
                 f32 h) {
    f32& speed = car.wheelSpeed[i];
    const f32 ease = h / (tyre.WheelInertia + wheel.driveInertia + h * tyre.Radius * traction.slipStiffness);
    const f32 rolling =
        std::clamp(rollingOnset * speed, -1.0f, 1.0f) * tyre.Rolling * wheel.load * tyre.Radius;
    const f32 turned = speed + ease * (wheel.driveTorque - tyre.Radius * traction.force - rolling);
    speed = std::copysign(std::max(std::abs(turned) - ease * braking, 0.0f), turned);

    f32& angle = car.wheelAngle[i];
    angle += speed * h;
    angle -= 2 * pi * f32(platform::truncToInt(angle / pi));  // back into -pi to pi
}

f32 Tyres::RearSlide() const { return std::max(std::abs(state.slipAngle[2]), std::abs(state.slipAngle[3])); }

f32 Tyres::WornGrip(const TyreModel& tyre) const {
    f32 sum = 0;
    for (const f32 wear : car.tyreWear)
        sum += gripOfWorn(tyre, wear);
    return sum / wheelCount;
}

void Tyres::HeatAndWear(const TyreModel& tyre, f32 airTemperature, f32 wearRate, f32 dt) {
    for (int i = 0; i < wheelCount; ++i) {
        f32 &temperature = car.tyreTemperature[i], &wear = car.tyreWear[i];
        if (rules.tyreHeating) {
            const f32 heat = tyre.HeatShare * state.slidingWork[i] +
                             rollingHeatShare * tyre.Rolling * state.rollingWork[i];
            const f32 cooling = (tyre.CoolBase + tyre.CoolSpeed * car.speed) * (temperature - airTemperature);
            temperature += (heat - cooling * dt) / tyre.HeatCapacity;
        } else {
            temperature = tyre.BestTemp;
        }
        if (rules.tyreWear)
            wear =
                std::min(wear + state.slidingWork[i] * megajoulesPerJoule * tyre.WearPerMJ * wearRate, 1.0f);
        car.tyreBlister[i] = std::clamp((wear - blisterWear) * blisterRate, 0.0f, 1.0f);
    }
    state.slidingWork = state.rollingWork = {};
}

void Tyres::JudgeSlip() {
    car.slipFlags = 0;
    for (int i = 0; i < wheelCount; ++i) {
        const f32 along = state.normalisedSlipLong[i], across = std::abs(state.normalisedSlipLat[i]);
        const f32 slip = std::hypot(along, across);
        const bool slips = slip > 1 && car.speed >= slipSpeed;
        car.slipAmount[i] = slips ? 100 * (slip - 1) : 0;
        car.tyreSlip[i] = skidPerPercent * car.slipAmount[i];
        if (slips && (across >= std::abs(along) || car.wheelSpeed[i] == 0))
            car.slipFlags |= slidingBit(i);
        if (slips && along > across)
            car.slipFlags |= spinningBit(i);
    }
}

void Tyres::Soil(f32 dt) {
    const bool picksUp = car.speed > soilingSpeed;
    for (int i = 0; i < wheelCount; ++i) {
        f32 &dirt = car.tyreDirt[i], &grass = car.tyreGrass[i];
        switch (soilKind(car.surface[i])) {
            case OnGravel:
                dirt = picksUp ? std::min(dirt + 0.5f * dt, 1.0f) : dirt;
                break;
            case OnGrass:
                grass = picksUp ? std::min(grass + 0.5f * dt, 1.0f) : grass;
                break;
            default:
                dirt = std::max(dirt - 0.1f * dt, 0.0f);
                grass = std::max(grass - 0.1f * dt, 0.0f);
        }
    }
}

void Tyres::Renew(f32 airTemperature) {
    std::ranges::fill(car.tyreTemperature, airTemperature);
    for (auto* levels : {&car.tyreWear, &car.tyreDirt, &car.tyreGrass, &car.tyreBlister})
        std::ranges::fill(*levels, 0.0f);
}

}  // namespace corvanta
