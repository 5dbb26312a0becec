#pragma once

#include <string>

namespace corvanta::samplegen {

void drawHudSigns(const std::string& made);  // flags, corners, lamps and the map's marker
void drawCaptionAtlas(const std::string& made);
void drawMarks(const std::string& made);  // of the game, its studio and the pad's buttons

}  // namespace corvanta::samplegen
