#pragma once

#include "platform/types.h"

namespace corvanta {

// Speeds are reckoned in m/s. One of those is:
constexpr f32 kmhPerMetreASecond = 3.6f, mphPerMetreASecond = 2.2369f;

constexpr f32 shownSpeedFactor(bool inMiles) { return inMiles ? mphPerMetreASecond : kmhPerMetreASecond; }

}  // namespace corvanta
