#pragma once

#include "track/track_line.h"

namespace corvanta {

// A bend along one of the lines through it.
struct BendLineBlock {
    BendLineBlock() = default;
    BendLineBlock(const TrackLine& line, int from, int to, bool closed);

    f32 radius = 0;         // m, of the arc through its start, middle and end
    f32 span = 0;           // points from start to end, the shorter way round a ring; may be 0 or less
    f32 headingChange = 0;  // degrees, positive to the right
    i32 start = 0, end = 0, middle = 0;
    v4f startPoint, endPoint;
};

// A stretch of a line between two markers, be it bent or straight, and the speeds at which cars drive it.
struct BendRecord {
    static constexpr f32 straight = 1.0e6f;  // the largest radius
    static constexpr f32 flatOutSpeed = 90;  // m/s; a bend this fast needs no braking
    static constexpr int firstSimulationSpeed = 3;

    BendRecord(int bendNumber, const TrackLine& line, const TrackLine& innerLine, const TrackLine& outerLine,
               int start, int end, bool closed);

    // For the arc that begins and ends at these points.
    static f32 Radius(const TrackLine& line, int start, int end);
    static f32 HeadingChange(const TrackLine& line, int start, int end, bool closed);

    f32 speeds[6] = {};  // m/s on the line, towards the inner and the outer edge: arcade, then simulation
    f32 pitExit = 0;     // pit line only
    i32 number;          // on its line, from 0
    BendLineBlock inner, outer, own;  // on the right and the left edge and the line itself. There the radius
                                      // of a turn to the left is negative.
};

}  // namespace corvanta
