#pragma once

#include <string>

namespace corvanta::samplegen {

// Loads the pit crew's files as the game does, and looks for each track and marker that it asks for. Prints
// the faults and returns their number.
int checkCrew(const std::string& made);

}  // namespace corvanta::samplegen
