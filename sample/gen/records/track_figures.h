#pragma once

#include "platform/types.h"

// What the records of all tracks say, and their loading pictures with them.
namespace corvanta::samplegen {

constexpr f64 lapLengthKm = 4.73;
constexpr int raceLaps = 50;
constexpr f64 lapRecord(int trackIndex) { return 78.4 + 0.1 * ((trackIndex + 1) % 5); }  // s

}  // namespace corvanta::samplegen
