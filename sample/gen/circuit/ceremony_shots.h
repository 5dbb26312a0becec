#pragma once

#include <string>

namespace corvanta::samplegen {

// The camera scripts and paths of the grid walk and the podium, from tables/shots.txt.
void writeCeremonyShots(const std::string& made, const std::string& trackStem);

}  // namespace corvanta::samplegen
