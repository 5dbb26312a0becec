#pragma once

#include <string>

namespace corvanta::samplegen {

// The picture that stands while a track loads, for each of tables/world.txt: its name, flag, outline and
// figures. And its card in the menus, which has only the sky and the outline.
void drawTrackPosters(const std::string& made);

}  // namespace corvanta::samplegen
