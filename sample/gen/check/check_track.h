#pragma once

#include <string>

namespace corvanta::samplegen {

// Measures the circuit, its ground and the lines on it, and prints what is out of measure. Returns the number
// of faults.
int checkTracks(const std::string& made);

}  // namespace corvanta::samplegen
