#pragma once

#include <string>

#include "sample/gen/scenery/paint/canvas.h"
#include "sample/gen/scenery/paint/relief.h"

namespace corvanta::samplegen::park {

// A row of what stands at the horizon.
struct FarRange {
    f32 from = 0, to = 1;   // shares of the way round
    f32 low = 0, high = 0;  // degrees
    Colours colours = {};   // from dark to light
    f32 clarity = 0.85f;    // 1: no air is seen before it
    u32 seed = 0;

    f32 ShareAt(f32 round) const;  // how much of it is left there: it fades out at its ends
};

// A kind of land, by the heights and the colours of its ground.
struct FarLand {
    static const FarLand* Named(const std::string& name);  // null when there is none

    const char* name;
    f32 (*height)(const FarRange&, FarPlace);
    Colour (*colour)(const FarRange&, const Relief::Hit&);
    f32 depth, leastDepth;  // of its belt: in heights of the range, and in degrees
    size_t leastColours = 2;
    bool standsAlone = false;  // in the middle of its bearings
};

f32 lotOf(f32 column, f32 row, u32 seed);  // from 0 to 1, for each cell of a plan
Colour inLight(Colour colour, f32 lit);

}  // namespace corvanta::samplegen::park
