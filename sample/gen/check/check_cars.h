#pragma once

#include <string>

namespace corvanta::samplegen {

// Loads every team's car and all wheels as the game does, and looks for what it will ask of them. The number
// of faults.
int checkCars(const std::string& made);

}  // namespace corvanta::samplegen
