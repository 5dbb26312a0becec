#include "physics/car/brakes.h"

#include <algorithm>
#include <cmath>

#include "physics/car/failures.h"
#include "physics/parameters/car_parameters.h"

namespace corvanta {
namespace {

constexpr f32 mostFade = 0.6f;
constexpr f32 weakBrake = 0.3f;
constexpr f32 seizedBearing = 800;  // N m
constexpr f32 antiLockSpeed = 2;    // m/s

// The share of its torque that a brake gives at this temperature.
f32 torqueShare(const BrakeModel& model, f32 temperature) {
    if (temperature > model.FadeTemp)
        return 1 - std::min(model.FadeLoss * (temperature - model.FadeTemp), mostFade);
    const f32 warmth = platform::safeDivide(temperature - model.ColdTemp, model.WarmTemp - model.ColdTemp);
    return model.ColdTorque + (1 - model.ColdTorque) * std::clamp(warmth, 0.0f, 1.0f);
}

// The share of the brake torque that the anti-lock system lets through, so that the wheel keeps turning.
f32 antiLockShare(i32 level, f32 slip) {
    constexpr f32 allowedSlip[] = {0, 0.85f, 1.1f, 1.4f};  // by level
    constexpr f32 releaseRate = 2, mostReleased = 0.95f;
    const f32 excess = -slip - allowedSlip[level];
    return level == 0 || excess <= 0 ? 1 : 1 - std::min(excess * releaseRate, mostReleased);
}

}  // namespace

f32 Brakes::Torque(const BrakeModel& model, const BrakeInput& input, f32 h) {
    const int i = input.wheel;
    const f32 bearing = car.failures & bearingFailureOf(i) ? seizedBearing : 0;
    if (input.pedal == 0)
        return bearing;
    const f32 share = (isFront(i) ? car.brakeBias : 1 - car.brakeBias) / 2;
    f32 braking = model.MaxTorque * input.pedal * share * (1 - model.WearLoss * car.brakeWear[i]);
    if (rules.brakeHeating)
        braking *= torqueShare(model, car.brakeTemperature[i]);
    if (car.failures & brakeFailureOf(i))
        braking *= weakBrake;
    if (!(car.failures & AntiLockLost) && length(input.velocity) > antiLockSpeed)
        braking *= antiLockShare(input.antiLock, input.slipRatio / input.peakSlip);
    work[i] += braking * std::abs(car.wheelSpeed[i]) * h;
    return braking + bearing;
}

void Brakes::HeatAndWear(const BrakeModel& model, f32 airTemperature, f32 dt) {
    const f32 cooling = (model.CoolBase + model.CoolSpeed * car.speed) * dt;
    for (int i = 0; i < wheelCount; ++i) {
        f32 &temperature = car.brakeTemperature[i], &wear = car.brakeWear[i];
        temperature += (work[i] - cooling * (temperature - airTemperature)) / model.HeatCapacity;
        if (rules.brakeWear)
            wear = std::min(wear + work[i] * megajoulesPerJoule * model.WearPerMJ, 1.0f);
    }
    work = {};
}

void Brakes::Renew(f32 airTemperature) {
    std::ranges::fill(car.brakeTemperature, airTemperature);
    std::ranges::fill(car.brakeWear, 0.0f);
}

}  // namespace corvanta
