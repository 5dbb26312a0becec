#pragma once

#include <string>

namespace corvanta::samplegen {

// Reads every group of particles, and looks for its texture. Returns the number of faults.
int checkParticles(const std::string& made);

}  // namespace corvanta::samplegen
