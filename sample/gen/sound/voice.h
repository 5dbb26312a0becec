#pragma once

#include <string>

#include "sample/gen/sound/clip.h"

namespace corvanta::samplegen {

enum class Tongue { English, French };

// A sentence as the commentator speaks it into his microphone. Of "Wyre [takes the lead.]" only the words in
// brackets are in the clip: the other words give them their melody. Brackets are for English.
Clip spokenClip(Tongue tongue, const std::string& sentence);

}  // namespace corvanta::samplegen
