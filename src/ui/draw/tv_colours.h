#pragma once

#include "core/text/string_ref.h"

// The colours that overlay layouts know by name. An alpha of 255 is opaque here.

namespace corvanta {

class Input;

void LoadTVColours();  // called once
bool FindTVColour(StringRef name, u32& colour);

// Four fractions: the one given, and the next three words of the file.
u32 readColourFractions(StringRef red, Input& file);

}  // namespace corvanta
