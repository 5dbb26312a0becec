#pragma once

#include <string>

namespace corvanta::samplegen {

void drawHudSigns(const std::string& made);  // flags, corners, lamps and the map's marker
void drawCaptionAtlas(const std::string& made);
void drawCircuitMaps(const std::string& made);

}  // namespace corvanta::samplegen
