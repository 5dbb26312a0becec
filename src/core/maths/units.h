#pragma once

#include "platform/types.h"

namespace corvanta {

// Speeds are kept in m/s; these factors convert them for display.
constexpr f32 kmhPerMetreASecond = 3.6f, mphPerMetreASecond = 2.2369f;

constexpr f32 shownSpeedFactor(bool inMiles) { return inMiles ? mphPerMetreASecond : kmhPerMetreASecond; }

}  // namespace corvanta
