#pragma once

#include <vector>

#include "sample/gen/circuit/places.h"

namespace corvanta::samplegen::park {

// The seas and lakes of a circuit, and how the land goes down to them.
class Water {
public:
    Water(const Circuit& circuit, const Table& seas, const Table& lakes);

    struct Shore {
        f32 out = -1e9f;    // metres from the shore onto the water; negative on land
        f32 level = -1e9f;  // of the surface, on the map
        enum Kind { Beach, Bank, Quay } kind = Beach;
    };
    // The shore of the nearest water.
    Shore at(v4f place, Spot nearest) const;
    f32 bed(const Shore& shore, f32 land) const;  // the ground's height there, given the land's

    struct Sea {
        f64 from, to, side, shore;  // stations, and metres from the centre line to the water
        f32 level;
        bool isQuay;
    };
    const std::vector<Sea>& all() const { return seas; }
    f64 shoreOf(const Sea& sea, f64 station) const;  // metres from the centre line

private:
    struct Lake {
        v4f centre, along;
        f32 length, width, level;
    };

    f32 lowestRoadNear(v4f place, f32 reach) const;

    const Circuit& circuit;
    std::vector<Sea> seas;
    std::vector<Lake> lakes;
};

}  // namespace corvanta::samplegen::park
