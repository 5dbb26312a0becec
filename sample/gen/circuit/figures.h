#pragma once

#include <string>

#include "sample/gen/circuit/centre_line.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {

// What follows from a circuit's bends, unless its table of figures says otherwise; the names there are those
// in figures.cpp. Metres. "From" and "to" are stations: station 0 lies on the straight past the pits, and the
// grid, the boxes and the podium have the same stations everywhere.
struct CircuitFigures {
    static constexpr f64 leastPitStraight = 660;
    static constexpr f64 finish = 250;  // the station of its line

    CircuitFigures(const Table& table, const CentreLine& line);

    f64 stationZero;  // past the last bend
    Place start;      // on the map: the last bend's end

    bool isStreet;              // walls at the kerbs, and tarmac up to them
    bool isBare;                // no grass grows beside the road
    f64 roadWidth, startWidth;  // past the pits the road has the second
    f64 startWidthFrom, startWidthTo;
    f64 vergeWidth, narrowRunOff, wideRunOff;  // from the kerb outwards; the wide one outside of bends
    f64 brakingZone;                           // before a bend with gravel, where cars also leave the road

    // Cars on the track don't see those on the pit line. So the pit line leaves the racing line within a few
    // metres, and ends on the other side of the road.
    f64 pitLineFrom, pitLineSwerve, pitLineTo;
    f64 pitLaneFrom, pitLaneTo;  // beside the road; it needs some distance to get there and back
    f64 pitLaneMerge;
    f64 pitsFrom, pitsTo;    // along the pit wall
    f64 limitFrom, limitTo;  // of the speed in the pit lane

    f64 firstSplit, secondSplit;
    bool hasShortLine;   // the racing line may cut hairpins, as only Ashdene's does
    f64 lineMargin;      // that cars leave to the road's edge
    f64 wallMargin;      // that they also leave when they pass each other
    f64 leastLookAhead;  // points of the racing line; the most are 8
    f64 bendGrip;        // share of a car's grip that the AI uses in a bend
    f64 lapRecord;       // s; 0: by the planned lap
    f64 tyreWear;        // factor, for a rough surface
};

}  // namespace corvanta::samplegen
