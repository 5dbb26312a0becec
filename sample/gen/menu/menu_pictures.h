#pragma once

#include <string>

#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

Picture drawLogo(const Glyphs& glyphs);  // 512 x 128

// The pictures of "Frontend/Textures/Menu/", except for the tracks' cards.
void drawMenuPictures(const std::string& made);
void drawKeySheets(const std::string& made);  // the three of the keyboard on the screen

}  // namespace corvanta::samplegen
