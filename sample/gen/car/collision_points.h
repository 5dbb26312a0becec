#pragma once

#include <vector>

#include "core/maths/vector.h"

namespace corvanta::samplegen {

// Where the season's car touches others: its body, nose, front wing and rear wing, in the frame of the whole.
std::vector<std::vector<v4f>> makeCollisionPoints();

}  // namespace corvanta::samplegen
