#pragma once

#include <string>

#include "sample/gen/sound/clip.h"

namespace corvanta::samplegen {

f32 noteHz(const std::string& name);  // "A4", "F#2" or "Bb3"; throws for anything else

// A plucked string: the higher an overtone, the sooner it dies. Brightness is the height of each overtone as
// a share of the one before.
Clip::Wave pluckedString(f32 hz, f32 decay, f32 brightness, f32 rate);

}  // namespace corvanta::samplegen
