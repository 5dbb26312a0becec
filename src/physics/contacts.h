#pragma once

#include <array>

#include "platform/types.h"

namespace corvanta {

struct ContactState {
    std::array<i32, 4> triangles{-1, -1, -1, -1};  // under the corners of the car, saved
};

}  // namespace corvanta
