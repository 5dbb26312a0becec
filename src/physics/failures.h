#pragma once

#include <array>

#include "platform/numbers.h"

namespace corvanta {

constexpr int failureKindCount = 31;

// Which failures may strike a car by chance, and when.
struct FailureState {
    FailureState() { failureAt.fill(platform::largest); }

    // Saved.
    u32 failureKinds = 0;                         // those that may strike, a bit each
    f32 aidLevel = 1;                             // a shorter race has as many failures
    std::array<f32, failureKindCount> failureAt;  // distance that the car has driven then, m
    f32 engineStopped = 0;                        // since then, s
    f32 driveLost = 0;                            // since the failure that ends the run, s
};

}  // namespace corvanta
