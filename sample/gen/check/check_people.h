#pragma once

#include <string>

namespace corvanta::samplegen {

// Loads the show's cast and the generic heads as the game does: skins must fit their skeletons and find their
// textures, and the stream and the faces' poses must fit their bones. Prints the faults and returns their
// number.
int checkPeople(const std::string& made);

}  // namespace corvanta::samplegen
