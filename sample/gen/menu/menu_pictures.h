#pragma once

#include <string>

namespace corvanta::samplegen {

void drawMenuPictures(
    const std::string& made);                 // those of "Frontend/Textures/Menu/", but for the tracks' cards
void drawKeySheets(const std::string& made);  // the three of the keyboard on the screen

}  // namespace corvanta::samplegen
