#pragma once

#include <array>

#include "physics/wheel_step.h"

namespace corvanta {

struct TyreState {
    std::array<f32, wheelCount> slipAlong{};   // saved
    std::array<f32, wheelCount> slipAcross{};  // saved
};

}  // namespace corvanta
