#pragma once

#include <string>

namespace corvanta::samplegen {

// Loads the figures, props and streams of the grid walk and the podium. Returns the number of faults.
int checkCeremonies(const std::string& made);

}  // namespace corvanta::samplegen
