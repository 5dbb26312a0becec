#pragma once

#include <string>

namespace corvanta::samplegen {

// The graphs of tables/screens.txt, a definition for each of their screens, and "world.lua", which tells the
// screens what the game's records don't.
void writeScreenFiles(const std::string& made);

}  // namespace corvanta::samplegen
