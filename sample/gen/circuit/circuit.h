#pragma once

#include <map>
#include <string>
#include <vector>

#include "sample/gen/circuit/centre_line.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {

enum Surface : u8 { NoGround = 0, Tarmac = 1, Kerb = 9, Grass = 17, Gravel = 25 };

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

// The sample circuit. Whatever lies on it is placed by its station and its distance from the centre line.
class Circuit {
public:
    // Metres to the right of the centre line, for the ground and for what is built on it.
    static constexpr f64 pitWallFront = 9.5, pitWallBack = 10, garagesFront = 27, garagesBack = 35;

    explicit Circuit(const std::string& file);  // with its tables; throws what is wrong with them

    const CentreLine& line() const { return centreLine; }
    f64 height(f64 station) const;  // of the road
    f64 roadWidth(f64 station) const;
    f64 pitLane(f64 station) const;  // its middle, to the right of the centre line; it begins on the road
    f64 wayToPitLane(f64 station) const;  // 0 on the road to 1 in the lane
    CrossSection section(f64 station) const;
    u8 shade(f64 station, f64 offset) const;  // 0 dark to 255 full light

    // Metres along the line to the stretch between two stations; 0 on it.
    f64 distanceTo(f64 from, f64 to, f64 station) const;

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

    explicit Circuit(std::map<std::string, Table> tables);
    void joinHeights();
    f64 distanceAlong(f64 from, f64 to) const;
    Surface kerbOrGrass(Side side, f64 station) const;
    f64 runOffWidth(Side side, f64 station) const;
    Surface runOffSurface(Side side, f64 station) const;
    f64 insideLimit(Side side, f64 station) const;
    f64 pitLaneEnd(f64 station) const;

    CentreLine centreLine;
    std::vector<HeightMark> heights;
    std::vector<Shade> shades;
};

}  // namespace corvanta::samplegen
