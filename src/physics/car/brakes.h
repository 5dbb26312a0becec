#pragma once

#include <array>

#include "physics/car/car_rules.h"
#include "physics/car/wheel_step.h"

namespace corvanta {

struct BrakeModel;

// What a wheel's brake works with in one sub-step.
struct BrakeInput {
    int wheel = 0;
    f32 pedal = 0;      // 0 to 1
    i32 antiLock = 0;   // 0 off, 1 to 3
    v4f velocity;       // over the ground, where the tyre touches it
    f32 slipRatio = 0;  // below 0 under braking
    f32 peakSlip = 1;   // slip ratio at which the tyre grips best
};

// A disc for each wheel. It fades when it is hot, and wears.
class Brakes {
public:
    Brakes(const CarRules& carRules, CarDynamicsState& published) : rules(carRules), car(published) {}

    f32 Torque(const BrakeModel& model, const BrakeInput& input, f32 h);  // N m, against the wheel's turning
    void HeatAndWear(const BrakeModel& model, f32 airTemperature, f32 dt);  // once a game step
    void Renew(f32 airTemperature);
    void ForgetWork() { work = {}; }

private:
    const CarRules& rules;
    CarDynamicsState& car;
    std::array<f32, wheelCount> work{};  // J, in this game step
};

}  // namespace corvanta
