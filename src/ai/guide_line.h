#pragma once

#include <span>
#include <vector>

#include "ai/ai_driver_tuning.h"
#include "ai/line_maths.h"
#include "track/racing_line.h"

namespace corvanta {

// A line that drivers follow, the racing line or one through the pits. All that they read at a point stands
// together, within sound limits whatever the track's files said, and what never changes is worked out once.
class GuideLine {
public:
    struct Point {
        MapVector position;
        MapVector direction;  // of the segment that begins here; at an open line's end, of the last one
        MapVector chord;      // direction from the point before to the next one
        LateralRange edges;
        LateralValues lookAhead;           // points
        i32 positiveIndex, negativeIndex;  // the points beside it on the edges' own lines
    };

    GuideLine(const TrackLine& racingLine, const RacingLine& lines);
    explicit GuideLine(const LineEntry& entry);

    const Point& operator[](int index) const { return points[index]; }
    int Count() const { return curve.pointCount; }

    // Round a ring; an open line ends.
    int Advance(int index, int step) const {
        return closed ? curve.Wrap(index + step) : std::clamp(index + step, 0, Count() - 1);
    }
    int WithNeighbours(int index) const;  // the nearest point that has one on either side

    // What a car's middle may use of the road, some points on from an index.
    LateralRange BandAhead(int index, int step) const {
        constexpr f32 margin = AIDriverTuning::lateralMargin;
        const LateralRange edges = points[Advance(index, step)].edges;
        return {edges.negative + margin, edges.positive - margin};
    }

    // Points from one index to another: below 0 backwards, round a ring the shorter way.
    int Distance(int from, int to) const { return closed ? curve.PointsBetween(from, to) : to - from; }

    // On an open line: the last section that starts before the point, else the first.
    int SectionAt(int index) const;

    // Whether a ray of 1 km passes between the edges at a point.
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

    // Where a side line leaves the pit line.
    struct Branch {
        int index = 0;    // of the pit line's point
        int section = 0;  // of the pit line
        f32 depth = 0;    // m to the side line's end, straight on
    };

    GuideLine racing;
    std::vector<GuideLine> entries;  // the pit line, the pit stops and the garages
    Branch branches[RacingLine::entryCount];
};

}  // namespace corvanta
