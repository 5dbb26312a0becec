#pragma once

#include <string>

namespace corvanta::samplegen {

// The camera scripts and paths of the grid walk and the podium, from tables/shots.txt.
void writeCeremonyShots(const std::string& made);
void writeCeremonyPaths(const std::string& trackStem);  // those that every track has for itself

}  // namespace corvanta::samplegen
