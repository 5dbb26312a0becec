#pragma once

#include <string>

namespace corvanta::samplegen {

// Whether all languages have the same keys, and whether texts fit the places that the game has for them.
int checkTexts(const std::string& made);  // the number of faults

}  // namespace corvanta::samplegen
