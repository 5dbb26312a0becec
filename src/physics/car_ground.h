#pragma once

#include <array>

#include "physics/wheel_step.h"

namespace corvanta {

// The ground under a car and the weather over it.
struct GroundState {
    std::array<i32, wheelCount> triangles{-1, -1, -1, -1};  // under the wheels, saved
    std::array<bool, wheelCount> offMesh{};
    f32 wetness = 0;  // 0 dry to 1 wet
    f32 ambientTemperature = 25;
};

}  // namespace corvanta
