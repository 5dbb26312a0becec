#include "physics/car/brakes.h"

#include "physics/car/car_dynamics.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

constexpr f32 mostFade = 0.6f;
constexpr f32 weakBrake = 0.3f;
constexpr f32 seizedBearing = 800;  // N m
constexpr f32 antiLockSpeed = 2;    // m/s

// By temperature.
f32 torqueShare(const BrakeModel& model, f32 temperature) {
    if (temperature > model.FadeTemp)
        return 1 - std::min(model.FadeLoss * (temperature - model.FadeTemp), mostFade);
    const f32 warmth = platform::safeDivide(temperature - model.ColdTemp, model.WarmTemp - model.ColdTemp);
    return model.ColdTorque + (1 - model.ColdTorque) * std::clamp(warmth, 0.0f, 1.0f);
}

// The share of the brake torque that leaves the wheel turning. The slip is normalised, and below 0 under
// braking.
f32 antiLockShare(i32 level, f32 slip) {
    constexpr f32 allowedSlip[] = {0, 0.85f, 1.1f, 1.4f};  // by level
    constexpr f32 releaseRate = 2, mostReleased = 0.95f;
    const f32 excess = -slip - allowedSlip[level];
    return level == 0 || excess <= 0 ? 1 : 1 - std::min(excess * releaseRate, mostReleased);
}

}  // namespace

// N m, against the wheel's turning.
f32 CarDynamics::BrakeTorque(int i, f32 h, const WheelStep& wheel) {
    const f32 bearing = telemetry.failures & bearingFailureOf(i) ? seizedBearing : 0;
    if (drivetrain.brake == 0)
        return bearing;
    const BrakeModel& model = Brakes();
    const f32 share = (isFront(i) ? telemetry.brakeBias : 1 - telemetry.brakeBias) / 2;
    f32 braking = model.MaxTorque * drivetrain.brake * share * (1 - model.WearLoss * telemetry.brakeWear[i]);
    if (Counts(options.brakeHeating))
        braking *= torqueShare(model, telemetry.brakeTemperature[i]);
    if (telemetry.failures & brakeFailureOf(i))
        braking *= weakBrake;
    if (!(telemetry.failures & AntiLockLost) && length(state.VelocityAt(wheel.contact)) > antiLockSpeed)
        braking *= antiLockShare(AntiLock(), tyres.slipRatio[i] / Tyres().SlipLong);
    brakes.work[i] += braking * std::abs(telemetry.wheelSpeed[i]) * h;
    return braking + bearing;
}

void CarDynamics::WearBrakes(f32 dt) {
    const BrakeModel& model = Brakes();
    const f32 cooling = (model.CoolBase + model.CoolSpeed * telemetry.speed) * dt;
    for (int i = 0; i < wheelCount; ++i) {
        f32 &temperature = telemetry.brakeTemperature[i], &wear = telemetry.brakeWear[i];
        temperature +=
            (brakes.work[i] - cooling * (temperature - ground.ambientTemperature)) / model.HeatCapacity;
        if (Counts(options.brakeWear))
            wear = std::min(wear + brakes.work[i] * megajoulesPerJoule * model.WearPerMJ, 1.0f);
    }
    brakes.work = {};
}

}  // namespace corvanta
