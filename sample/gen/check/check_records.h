#pragma once

#include <string>

namespace corvanta::samplegen {

// Loads the game's databases from the made files and prints what is missing there. Returns the number of
// faults.
int checkRecords(const std::string& made);

}  // namespace corvanta::samplegen
