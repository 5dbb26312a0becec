#pragma once

#include <vector>

#include "core/streams/input.h"
#include "track/track_line.h"

namespace corvanta {

// The named curves of a track, in the order of its ".crv" file. Names that the game doesn't use are left out.
class CurveSet {
public:
    explicit CurveSet(StringRef stem);  // of the track's files; empty without the file

    const TrackLine* Find(StringRef name, bool mustExist = false) const;  // null, and a message if it must

    static bool IsWanted(StringRef name);

private:
    void Read(Input& in, StringRef file);

    std::vector<TrackLine> lines;
};

// Marks the end of an object in memory.
struct GuardBlock {
    u8 zeros[20] = {};
    u32 words[3] = {0xAAAA1111, 0xBBBB2222, 0xCCCC3333};
};
static_assert(sizeof(GuardBlock) == 32);

}  // namespace corvanta
