#pragma once

#include <algorithm>
#include <concepts>

namespace corvanta {

// From 0 to 1 as the share does, without a kink at either end.
template <std::floating_point Number>
constexpr Number smoothStep(Number share) {
    const Number t = std::clamp<Number>(share, 0, 1);
    return t * t * (3 - 2 * t);
}

}  // namespace corvanta
