#pragma once

#include "core/maths/vector.h"

namespace corvanta {

struct CrowdFlareSpot;

// Somewhere among the spectators of a stand.
struct CrowdPlace {
    static CrowdPlace At(const CrowdFlareSpot& spot, f32 along, f32 up);  // shares of its length and its rows
    static CrowdPlace AtRandom(const CrowdFlareSpot& spot);               // not in the first or the last rows

    bool Faces(v4f eye) const { return dot(backwards, eye - position) < 0; }

    v4f position;
    v4f backwards;       // level, from the lowest row to the highest
    f32 brightness = 0;  // 127 is full
};

}  // namespace corvanta
