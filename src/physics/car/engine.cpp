#include "physics/car/engine.h"

#include <algorithm>

#include "physics/car/failures.h"
#include "physics/car/wheel_step.h"
#include "physics/parameters/car_parameters.h"

namespace corvanta {
namespace {

constexpr f32 revTime = 0.02f;  // s that the engine takes to follow wheels and throttle

f32 lowFuelThreshold = 4;  // litres

constexpr u32 noDrive = EndOfRun | EngineStopped | DriveShaftBroken | FuelPressureLost | OilPressureLost;

// The torque at full throttle, N m.
f32 torqueAt(const EngineModel& engine, f32 speed) {
    constexpr int last = std::extent_v<decltype(EngineModel::Torque)> - 1;
    const f32 place = std::clamp(speed / engine.MaxSpeed, 0.0f, 1.0f) * last;
    const int i = std::min(platform::truncToInt(place), last - 1);
    return engine.Torque[i] + (engine.Torque[i + 1] - engine.Torque[i]) * (place - f32(i));
}

// The share of its torque that an engine keeps with these failures, and this many degrees above its heat
// limit.
f32 powerShare(u32 failures, f32 overheating) {
    constexpr f32 lossPerDegree = 0.01f, leastShare = 0.5f;
    f32 share = 1;
    for (const auto& [failure, rest] :
         {std::pair{Misfire, 0.8f}, {EngineFailure, 0.5f}, {ClutchSlips, 0.85f}})
        if (failures & failure)
            share *= rest;
    return overheating > 0 ? share * std::max(leastShare, 1 - lossPerDegree * overheating) : share;
}

}  // namespace

void SetLowFuelThreshold(f32 litres) { lowFuelThreshold = litres; }

void Engine::Follow(f32 speed, f32 h) {
    const f32 reached = std::min(speed, overspeed * model.CutSpeed);
    car.engineSpeed += (reached - car.engineSpeed) * std::min(1.0f, h / revTime);
}

f32 Engine::Torque(f32 throttle, Clutch clutch, f32 h) {
    state.throttle = 0;
    if (clutch == Clutch::Open || car.Is(CarDynamicsState::OutOfFuel) || car.failures & noDrive)
        return 0;
    state.throttle = throttle;

    const f32 speed = car.engineSpeed;
    const f32 limiter = platform::safeDivide(model.CutSpeed - speed, model.CutSpeed - model.RevLimit);
    const f32 overheating = rules.engineHeating ? car.engineTemperature - model.HeatLimit : 0;
    const f32 pull = throttle * torqueAt(model, speed) * std::clamp(limiter, 0.0f, 1.0f) *
                     powerShare(car.failures, overheating);
    const f32 friction = clutch == Clutch::Closed ? model.FrictionBase + model.FrictionSpeed * speed : 0;
    const f32 torque = pull - (1 - throttle) * friction;
    state.work += std::max(torque, 0.0f) * speed * h;
    return torque;
}

void Engine::BurnAndHeat(f32 airTemperature, f32 slipstream, f32 dt) {
    const f32 strongest = *std::ranges::max_element(model.Torque);
    car.engineLoad = platform::safeDivide(state.throttle * torqueAt(model, car.engineSpeed), strongest);

    if (rules.fuelUsage) {
        const f32 burnt = model.IdleFuel * dt + model.FuelPerMJ * state.work * megajoulesPerJoule;
        car.fuel = std::max(car.fuel - burnt, 0.0f);
        car.Set(CarDynamicsState::LowFuel, car.fuel < lowFuelThreshold);
        car.Set(CarDynamicsState::OutOfFuel, car.fuel == 0);
    }
    state.work = 0;

    // Degrees above the air's temperature: always, at full load, without airflow, in another car's wake.
    constexpr f32 baseHeat = 45, loadHeat = 35, standingHeat = 40, wakeHeat = 15;
    constexpr f32 fullAirflow = 30;  // m/s
    const f32 stale = 1 - std::min(1.0f, car.speed / fullAirflow);
    const f32 settled =
        airTemperature + baseHeat + loadHeat * car.engineLoad + standingHeat * stale + wakeHeat * slipstream;
    car.engineTemperature += (settled - car.engineTemperature) * dt / model.HeatTime;
}

}  // namespace corvanta
