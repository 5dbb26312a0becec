#include "track/track_sectors.h"

#include <cstdio>

namespace corvanta {

TrackSectors::TrackSectors(StringRef stem) {
    const String file(stem, ".seg");
    Strings text(file, true);
    lines = getElement(text, "sectors");
    if (lines.empty())
        std::printf("%s has no sectors: no bend has speeds of its own\n", file.text);
}

f32 TrackSectors::GetValue(StringRef key, int number) {
    return getElement(lines, String(key, dec(number))).popFront().toFloat(0);
}

}  // namespace corvanta
