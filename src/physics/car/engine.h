#pragma once

#include "physics/car/car_dynamics_state.h"
#include "physics/car/car_rules.h"

namespace corvanta {

struct EngineModel;

constexpr f32 overspeed = 1.02f;  // the engine's highest speed, as a factor of CutSpeed

enum class Clutch { Open, Slipping, Closed };

struct EngineState {
    f32 throttle = 0;  // that reaches the engine; 0 while it drives nothing
    f32 work = 0;      // J, at the crank, in this game step
};

// The fuel level at which all cars warn their drivers. It is 4 litres until a mode sets another.
void SetLowFuelThreshold(f32 litres);

// The engine's speed, torque, fuel consumption and temperature.
class Engine {
public:
    Engine(const EngineModel& settings, const CarRules& carRules, CarDynamicsState& published)
        : model(settings), rules(carRules), car(published) {}

    // In a sub-step.
    void Follow(f32 speed, f32 h);                   // the clutch's speed, rad/s
    f32 Torque(f32 throttle, Clutch clutch, f32 h);  // N m, at the crank

    void BurnAndHeat(f32 airTemperature, f32 slipstream, f32 dt);  // once a game step

    EngineState state;

private:
    const EngineModel& model;
    const CarRules& rules;
    CarDynamicsState& car;
};

}  // namespace corvanta
