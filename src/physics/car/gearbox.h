#pragma once

#include "physics/car/car_dynamics_state.h"

namespace corvanta {

struct EngineModel;
struct GearboxModel;

// Saved.
struct GearboxState {
    i32 nextGear = 1;     // of the gear change in progress
    f32 changeTime = 0;   // s left of the change
    f32 sinceChange = 0;  // s since the last change began
};

// What can ask for another gear in a sub-step.
struct GearboxInput {
    bool isAutomatic = true;
    bool up = false, down = false;  // buttons, newly pressed
    f32 forwardSpeed = 0;           // m/s
    f32 rollingSpeed = 0;           // rad/s, of wheels that roll at that speed
};

// The gear that is engaged, and the change to the next. A gear that has failed is skipped.
class Gearbox {
public:
    Gearbox(const GearboxModel& settings, const EngineModel& carEngine, CarDynamicsState& published)
        : model(settings), engine(carEngine), car(published) {}

    static constexpr f32 longestChange = 5;  // s, until a gear that jumped out is engaged again

    f32 Ratio(i32 gear) const;  // engine turns for one of the wheel; 0 in neutral
    bool IsChanging() const { return car.Is(CarDynamicsState::ChangingGear); }

    void ShiftTo(i32 gear);
    void ShiftToLowest() { ShiftTo(WholeGear(0, 1)); }
    void JumpOut(f32 time);  // after a hard knock, for the seconds that the driver needs to recover
    void Run(const GearboxInput& input, f32 h);

    GearboxState state;

private:
    i32 WholeGear(i32 from, i32 step) const;
    void ChangeByItself(const GearboxInput& input, i32 higher, i32 lower);
    void ChangeByButtons(const GearboxInput& input, i32 higher, i32 lower);

    const GearboxModel& model;
    const EngineModel& engine;
    CarDynamicsState& car;
};

}  // namespace corvanta
