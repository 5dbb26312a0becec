#pragma once

#include <array>

#include "physics/car/wheel_step.h"

namespace corvanta {

struct TyreState {
    // How far the contact patch lags behind the wheel, as slip ratio and tangent of the slip angle. Saved.
    std::array<f32, wheelCount> slipRatio{};
    std::array<f32, wheelCount> slipAngle{};

    // The last sub-step's slip over that of the peak grip, longitudinal and lateral.
    std::array<f32, wheelCount> normalisedSlipLong{};
    std::array<f32, wheelCount> normalisedSlipLat{};

    // In this game step.
    std::array<f32, wheelCount> slidingWork{};  // J
    std::array<f32, wheelCount> rollingWork{};  // load times way, J
};

// Of a tyre on the road, in one sub-step.
struct Traction {
    f32 force = 0;          // N, along the wheel
    f32 slipStiffness = 0;  // N s, by which that force changes with the wheel's speed
};

}  // namespace corvanta
