#pragma once

#include <string>

namespace corvanta::samplegen {

// Loads every team's car and all wheels as the game does, and looks for everything that the game will ask of
// them. Returns the number of faults.
int checkCars(const std::string& made);

}  // namespace corvanta::samplegen
