#pragma once

#include <array>

#include "physics/car/wheel_step.h"

namespace corvanta {

struct TyreState {
    // How far the contact patch lags behind the wheel, as slip ratio and tangent of the slip angle. Saved.
    std::array<f32, wheelCount> slipAlong{};
    std::array<f32, wheelCount> slipAcross{};

    // The last sub-step's slip as a share of that with the best grip.
    std::array<f32, wheelCount> useAlong{};
    std::array<f32, wheelCount> useAcross{};

    // In this game step.
    std::array<f32, wheelCount> slidingWork{};  // J
    std::array<f32, wheelCount> rollingWork{};  // load times way, J
};

// Of a tyre on the road, in one sub-step.
struct Traction {
    f32 push = 0;  // N, along the wheel
    f32 hold = 0;  // N s, by which that push changes with the wheel's speed
};

}  // namespace corvanta
