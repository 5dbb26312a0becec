#pragma once

#include "core/text/strings.h"

namespace corvanta {

// The speeds of a track's bends, from its ".seg" file. Needed only until the track is loaded.
class TrackSectors {
public:
    explicit TrackSectors(StringRef stem);

    // The element of this key and number, such as "SectorPit" and 0. It is taken out of the file's lines, so
    // each is found once; 0 when there is none.
    f32 GetValue(StringRef key, int number);

private:
    Strings lines;
};

}  // namespace corvanta
