#pragma once

#include "physics/car/car_dynamics_state.h"
#include "physics/car/car_rules.h"

namespace corvanta {

struct EngineModel;

constexpr f32 overspeed = 1.02f;  // of the engine's CutSpeed, never exceeded

enum class Clutch { Open, Slipping, Closed };

struct EngineState {
    f32 throttle = 0;  // that it takes, 0 while it drives nothing
    f32 work = 0;      // J, at the crank, in this game step
};

// Fuel at which all cars warn their drivers: 4 litres until a mode that knows better has said so.
void SetLowFuelThreshold(f32 litres);

// It turns, pulls, burns fuel and gets hot.
class Engine {
public:
    Engine(const EngineModel& settings, const CarRules& carRules, CarDynamicsState& published)
        : model(settings), rules(carRules), car(published) {}

    // In a sub-step.
    void Follow(f32 speed, f32 h);                   // of the clutch, rad/s
    f32 Torque(f32 throttle, Clutch clutch, f32 h);  // N m, at the crank

    void BurnAndHeat(f32 airTemperature, f32 slipstream, f32 dt);  // once a game step

    EngineState state;

private:
    const EngineModel& model;
    const CarRules& rules;
    CarDynamicsState& car;
};

}  // namespace corvanta
