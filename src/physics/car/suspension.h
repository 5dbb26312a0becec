#pragma once

#include <array>

#include "physics/car/wheel_step.h"

namespace corvanta {

// Figures of each wheel that follow from those of the car.
struct SuspensionState {
    std::array<v4f, wheelCount> mounts;        // on the body
    std::array<f32, wheelCount> freeLength{};  // travel without load
};

}  // namespace corvanta
