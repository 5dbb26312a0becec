#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/maths/vector.h"
#include "sample/gen/circuit/circuit.h"

namespace corvanta::samplegen {

// A place by its station and its distance from the centre line.
struct Spot {
    f64 station, offset;

    v4f on(const Circuit& circuit, f64 height = 0) const;  // metres above the road
};

// Something that stands on the circuit or beside it.
struct Thing {
    Spot spot;
    f64 height;   // above the road
    f64 heading;  // radians, on the map
};

// All things by the names of their kinds.
using Things = std::map<std::string, std::vector<Thing>>;

// The things that the circuit's own table names and, of all other kinds, those that every circuit has.
Things placeThings(const Circuit& circuit);

}  // namespace corvanta::samplegen
