#pragma once

#include <algorithm>
#include <concepts>

namespace corvanta {

// Rises from 0 to 1 with the share, and is level at both ends.
template <std::floating_point Number>
constexpr Number smoothStep(Number share) {
    const Number t = std::clamp<Number>(share, 0, 1);
    return t * t * (3 - 2 * t);
}

}  // namespace corvanta
