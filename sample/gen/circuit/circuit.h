#pragma once

#include <string>
#include <vector>

#include "sample/gen/circuit/figures.h"

namespace corvanta::samplegen {

enum Surface : u8 { NoGround = 0, Tarmac = 1, Kerb = 9, Grass = 17, Earth = 18, Gravel = 25 };

// The circuit cut across: points from the left barrier to the right one, and the strips between them.
// Strips may have no width.
struct CrossSection {
    static constexpr int pointCount = 15;

    struct Point {
        f64 offset;       // from the centre line, to the right positive
        f64 height;       // above the road
        Surface surface;  // of the strip between this point and the next
    };
    Point points[pointCount];
};

// One of the sample disc's circuits. Whatever lies on it is placed by its station and its distance from the
// centre line.
class Circuit {
public:
    // Metres to the right of the centre line, for the ground and for what is built on it.
    static constexpr f64 pitWallFront = 9.5, pitWallBack = 10, garagesFront = 27, garagesBack = 35;

    // The folder holds its tables, as sample/circuits/ashdene does. Throws if something is wrong with them.
    explicit Circuit(const std::string& folder);

    const std::string folder;
    const Table& table(const std::string& name) const { return tableOf(tables, name); }  // of circuit.txt

    const CentreLine& line() const { return centreLine; }
    const CircuitFigures& figures() const { return worked; }
    f64 height(f64 station) const;  // of the road
    f64 roadWidth(f64 station) const;
    f64 pitLane(f64 station) const;  // its middle, to the right of the centre line; it begins on the road
    f64 wayToPitLane(f64 station) const;  // 0 on the road to 1 in the lane
    CrossSection section(f64 station) const;
    u8 shade(f64 station, f64 offset) const;  // 0 dark to 255 full light

    bool needsBrakes(size_t bend) const;  // so much that boards count down the distance to it

    // Metres along the line to the stretch between two stations; 0 on it.
    f64 distanceTo(f64 from, f64 to, f64 station) const;
    f64 distanceAlong(f64 from, f64 to) const;  // in the cars' direction

private:
    enum Side { Left = -1, Right = 1 };

    struct HeightMark {
        f64 station, height;
        f64 bow = 0;  // second derivative of the curve through the marks
    };

    struct Shade {
        f64 from, to, left, right;  // stations and offsets
        u8 light;
    };

    void joinHeights();
    Surface verge() const { return worked.isStreet ? Tarmac : worked.isBare ? Earth : Grass; }
    bool endsInGravel(size_t bend) const;  // for cars that leave the road
    f64 straightBefore(size_t bend) const;
    Surface kerbOrVerge(Side side, f64 station) const;
    f64 runOffWidth(Side side, f64 station) const;
    Surface runOffSurface(Side side, f64 station) const;
    f64 insideLimit(Side side, f64 station) const;
    f64 pitLaneEnd(f64 station) const;

    const Tables tables;
    CentreLine centreLine;
    const CircuitFigures worked;
    std::vector<bool> gravelBends;
    std::vector<HeightMark> heights;
    std::vector<Shade> shades;
};

}  // namespace corvanta::samplegen
