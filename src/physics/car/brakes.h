#pragma once

#include <array>

#include "physics/car/wheel_step.h"

namespace corvanta {

struct BrakeState {
    std::array<f32, wheelCount> work{};  // J, in this game step
};

}  // namespace corvanta
