#pragma once

#include <string>

namespace corvanta::samplegen {

// Loads the landscape, the textures that go with it, and every track's skies as the game does. Returns the
// number of faults.
int checkScenery(const std::string& made);

}  // namespace corvanta::samplegen
