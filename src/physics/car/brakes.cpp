#include "physics/car/brakes.h"

#include "physics/car/car_dynamics.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

constexpr f32 weakBrake = 0.3f;
constexpr f32 seizedBearing = 800;  // N m
constexpr f32 antiLockSpeed = 2;    // m/s

// By temperature.
f32 torqueShare(const BrakeModel& model, f32 temperature) {
    if (temperature > model.FadeTemp)
        return 1 - std::min(model.FadeLoss * (temperature - model.FadeTemp), 0.6f);
    const f32 warmth = platform::safeDivide(temperature - model.ColdTemp, model.WarmTemp - model.ColdTemp);
    return model.ColdGrip + (1 - model.ColdGrip) * std::clamp(warmth, 0.0f, 1.0f);
}

}  // namespace

// N m, against the wheel's turning.
f32 CarDynamics::BrakeTorque(int i, f32 h, const WheelStep& wheel) {
    const f32 bearing = dynamics.failures & bearingFailureOf(i) ? seizedBearing : 0;
    if (drivetrain.brake == 0)
        return bearing;
    const BrakeModel& model = Brakes();
    const f32 share = (isFront(i) ? dynamics.brakeBias : 1 - dynamics.brakeBias) / 2;
    f32 braking = model.MaxTorque * drivetrain.brake * share * (1 - model.WearLoss * dynamics.brakeWear[i]);
    if (Counts(options.brakeHeating))
        braking *= torqueShare(model, dynamics.brakeTemperature[i]);
    if (dynamics.failures & brakeFailureOf(i))
        braking *= weakBrake;
    braking *= AntiLockShare(i, wheel);
    brakes.work[i] += braking * std::abs(dynamics.wheelSpeed[i]) * h;
    return braking + bearing;
}

// Of the brake torque, so that the wheel goes on turning.
f32 CarDynamics::AntiLockShare(int i, const WheelStep& wheel) const {
    static constexpr f32 limits[] = {0, 0.85f, 1.1f, 1.4f};  // of the best slip
    const i32 level = dynamics.failures & AntiLockLost ? 0 : AntiLock();
    const f32 excess = -tyres.slipAlong[i] / Tyres().SlipLong - limits[level];
    if (level == 0 || excess <= 0 || length(state.VelocityAt(wheel.contact)) <= antiLockSpeed)
        return 1;
    return 1 - std::min(excess * 2, 0.95f);
}

void CarDynamics::WearBrakes(f32 dt) {
    const BrakeModel& model = Brakes();
    const f32 cooling = (model.CoolBase + model.CoolSpeed * dynamics.speed) * dt;
    for (int i = 0; i < wheelCount; ++i) {
        f32 &temperature = dynamics.brakeTemperature[i], &wear = dynamics.brakeWear[i];
        temperature +=
            (brakes.work[i] - cooling * (temperature - ground.ambientTemperature)) / model.HeatCapacity;
        if (Counts(options.brakeWear))
            wear = std::min(wear + brakes.work[i] * 0.000001f * model.WearPerMJ, 1.0f);
    }
    brakes.work = {};
}

}  // namespace corvanta
