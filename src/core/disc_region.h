#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

extern int g_region;                                              // 0 European, 1 American, 2 Japanese
inline int RegionFrameRate() { return g_region == 0 ? 50 : 60; }  // Hz, of the display and of a game's steps

// Takes the region from the disc code in the boot path; a path without one changes nothing.
void DetectDiscRegion(StringRef bootPath);

}  // namespace corvanta
