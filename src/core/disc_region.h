#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

enum DiscRegion { EuropeanDisc, AmericanDisc, JapaneseDisc };
extern int g_region;  // a DiscRegion

// Hz, of the display and of a game's steps.
inline int RegionFrameRate() { return g_region == EuropeanDisc ? 50 : 60; }

// Takes the region from the disc code in the boot path; a path without one changes nothing.
void DetectDiscRegion(StringRef bootPath);

}  // namespace corvanta
