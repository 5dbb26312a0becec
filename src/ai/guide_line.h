#pragma once

#include <span>
#include <vector>

#include "ai/ai_driver_tuning.h"
#include "ai/line_maths.h"
#include "track/racing_line.h"

namespace corvanta {

// A line that drivers follow: the racing line or one through the pits. Whatever the files of the track say,
// the numbers are within sound limits. What never changes is worked out once, and all that a driver reads at
// a point is in one record.
class GuideLine {
public:
    struct Point {
        MapVector position;
        // of the segment that begins here; at the end of an open line, of the last segment
        MapVector direction;
        MapVector chord;  // the direction from the previous point to the next one
        LateralRange edges;
        LateralValues lookAhead;           // points
        i32 positiveIndex, negativeIndex;  // beside it on the edges' own lines; in the pits on the pit line
    };

    GuideLine(const TrackLine& racingLine, const RacingLine& lines);
    explicit GuideLine(const LineEntry& entry);

    const Point& operator[](int index) const { return points[index]; }
    int Count() const { return curve.pointCount; }

    // On a closed line the index wraps round; on an open one it stops at the end.
    int Advance(int index, int step) const {
        return closed ? curve.Wrap(index + step) : std::clamp(index + step, 0, Count() - 1);
    }
    int WithNeighbours(int index) const;  // the nearest point that has a neighbour on either side

    // The offsets that a car's middle may have `step` points after `index`.
    LateralRange BandAhead(int index, int step) const {
        constexpr f32 margin = AIDriverTuning::lateralMargin;
        const LateralRange edges = points[Advance(index, step)].edges;
        return {edges.negative + margin, edges.positive - margin};
    }

    // In points, below 0 backwards; on a closed line the shorter way round.
    int Distance(int from, int to) const { return closed ? curve.PointsBetween(from, to) : to - from; }

    // On an open line: the last section that starts before the point, or else the first one.
    int SectionAt(int index) const;

    // Whether a ray from the car, 1 km long, passes between the edges of the road at a point.
    bool IsGateAhead(int index, MapVector from, MapVector direction) const;

    const TrackLine& curve;
    const std::span<const BendRecord> sections;
    const bool closed;

private:
    void LayPoints(std::span<const LineEdges> edges, std::span<const LookAhead> lookAhead);

    std::vector<Point> points;
};

// All of a track's lines.
struct GuideLines {
    GuideLines(const TrackLine& racingLine, const RacingLine& lines);

    // Where a side line, to a pit box or a garage, leaves the pit line.
    struct Branch {
        int index = 0;    // the point of the pit line where it begins
        int section = 0;  // the section of the pit line with that point
        f32 depth = 0;    // m from there to the side line's end, measured along its first segment
    };

    GuideLine racing;
    std::vector<GuideLine> entries;  // the pit line, then the lines to the pit boxes and to the garages
    Branch branches[RacingLine::entryCount];
};

}  // namespace corvanta
