#pragma once

#include <string>
#include <vector>

#include "platform/types.h"

namespace corvanta::samplegen {

// A place on the map, x to the right and z up, with a direction: 0 along z, growing to the right.
struct Place {
    f64 x = 0, z = 0, heading = 0;

    Place beside(f64 toTheRight) const;  // metres
};

// Lengths in metres, angles in radians; a turn to the right is positive. Within a bend the curvature
// grows from 0 over the ramp, stays, and falls in the same way.
struct Bend {
    std::string name;
    f64 turn, radius, ramp;
    f64 straight;             // from this bend to the next one
    f64 entry = 0, exit = 0;  // stations

    bool isRight() const { return turn > 0; }
};

// A closed chain of bends and straights. Stations are metres along it.
class CentreLine {
public:
    static constexpr f64 computed = -1;  // a straight whose length closes the ring: there are two of them

    // The chain begins at the exit of the last bend, at 0, 0 along z, and so do the stations.
    explicit CentreLine(std::vector<Bend> bends);

    void moveTo(Place place);      // the beginning of the chain
    void countFrom(f64 distance);  // station 0 is this many metres past it

    f64 length() const { return total; }
    const std::vector<Bend>& bends() const { return chain; }
    Place at(f64 station) const;       // any station, also below 0 and beyond the length
    f64 curvature(f64 station) const;  // 1 / m, to the right positive
    bool isClockwise() const { return turn > 0; }
    Place gap() const;  // what the chain's end misses its beginning by

private:
    // A stretch whose curvature changes evenly.
    struct Piece {
        f64 from, length, curvature, growth;
        Place start;

        Place at(f64 distance) const;
    };

    void lay();
    const Piece& pieceAt(f64& station) const;  // leaves the distance in the piece

    std::vector<Bend> chain;
    std::vector<Piece> pieces;
    f64 lead = 0, total = 0, turn = 0;
    Place start, end;
};

}  // namespace corvanta::samplegen
