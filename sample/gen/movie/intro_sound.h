#pragma once

#include <vector>

#include "platform/types.h"

namespace corvanta::samplegen::intro {

std::vector<i16> soundtrack();  // 48,000 Hz, left and right in turn

}  // namespace corvanta::samplegen::intro
