#pragma once

#include <array>

#include "physics/car/car_dynamics_state.h"
#include "physics/car/failures.h"
#include "platform/numbers.h"

namespace corvanta {

// Saved.
struct ReliabilityState {
    ReliabilityState() { failureAt.fill(platform::largest); }

    u32 allowed = 0;                              // failures that may strike by chance
    f32 scale = 1;                                // of the distances: a shorter race has as many failures
    std::array<f32, failureKindCount> failureAt;  // the car's total distance at which each kind strikes, m
    f32 engineStopped = -1;                       // s since a chance failure stopped it; below 0 if none has
    f32 driveLost = 0;                            // s since the last failure that will end the run
};

// Which failures strike a car by chance, and what becomes of them.
class Reliability {
public:
    Reliability(const f32& failuresOfMode, CarDynamicsState& published)
        : frequency(failuresOfMode), car(published) {}

    void Run(bool canStrike, f32 dt);  // once a game step
    void Apply(u32 mask);
    void Repair();
    void Allow(u32 mask);
    void SetScale(f32 scale);

    ReliabilityState state;

private:
    void Draw();

    const f32& frequency;  // factor on the usual number of failures
    CarDynamicsState& car;
};

}  // namespace corvanta
