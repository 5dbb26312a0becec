#pragma once

#include <string>

namespace corvanta::samplegen {

// Looks for everything that the cars of the loaded teams and tracks need, and prints what is missing. Returns
// the number of faults.
int checkDynamics(const std::string& made);

}  // namespace corvanta::samplegen
