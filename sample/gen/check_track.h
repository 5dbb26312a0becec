#pragma once

#include <string>

namespace corvanta::samplegen {

// Measures the circuit and its ground, where the ground was made. The number of faults.
int checkTrack(const std::string& made);

}  // namespace corvanta::samplegen
