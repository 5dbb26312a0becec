#pragma once

#include <string>

namespace corvanta::samplegen {

// Decodes every sound of both banks. Prints what would click, repeat wrongly or not fit, and returns the
// number of such faults.
int checkSounds(const std::string& made);

}  // namespace corvanta::samplegen
