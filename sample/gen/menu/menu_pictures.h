#pragma once

#include <string>

#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

Picture drawLogo(const Glyphs& glyphs);  // 512 x 128

void drawMenuPictures(
    const std::string& made);                 // those of "Frontend/Textures/Menu/", but for the tracks' cards
void drawKeySheets(const std::string& made);  // the three of the keyboard on the screen

}  // namespace corvanta::samplegen
