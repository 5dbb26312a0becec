#pragma once

#include <array>

#include "physics/wheel_step.h"

namespace corvanta {

struct SuspensionState {
    std::array<f32, wheelCount> freeLength{};  // travel without load
};

}  // namespace corvanta
