#include "track/bend_record.h"

#include <algorithm>

#include "core/maths/trigonometry.h"
#include "platform/numbers.h"

namespace corvanta {
namespace {

constexpr f32 degrees = 57.29578f;

// The heading of the segment that begins at a point; at the end of an open line, of the one that ends there.
f32 heading(const TrackLine& line, int index, bool closed) {
    if (!closed && index == line.pointCount - 1)
        index = std::max(index - 1, 0);
    const v4f along = line.GetDelta(index, 1);
    return atan2f(along.x, along.z);
}

int shorterWay(const TrackLine& line, int from, int to) {
    const int forwards = line.Wrap(to - from), backwards = line.Wrap(from - to);
    return forwards < backwards ? forwards : -backwards;
}

}  // namespace

BendLineBlock::BendLineBlock(const TrackLine& line, int from, int to, bool closed)
    : radius(BendRecord::Radius(line, from, to)),
      span(f32(closed ? shorterWay(line, from, to) : to - from)),
      headingChange(BendRecord::HeadingChange(line, from, to, closed)),
      start(from),
      end(to),
      middle(line.Wrap(from + int(span * 0.5f))),
      startPoint(line.points[from]),
      endPoint(line.points[to]) {}

BendRecord::BendRecord(int bendNumber, const TrackLine& line, const TrackLine& innerLine,
                       const TrackLine& outerLine, int start, int end, bool closed)
    : number(bendNumber), own(line, start, end, closed) {
    const auto beside = [&](const TrackLine& edge) {
        return BendLineBlock(edge, edge.FindNearestPointAtHeight(own.startPoint),
                             edge.FindNearestPointAtHeight(own.endPoint), closed);
    };
    inner = beside(innerLine);
    outer = beside(outerLine);
    if (own.headingChange < 0)
        own.radius = -own.radius;
}

f32 BendRecord::Radius(const TrackLine& line, int start, int end) {
    const int middle =
        end >= start ? start + (end - start + 1) / 2 : line.Wrap(start + (line.pointCount - start + end) / 2);
    const v4f from = line.points[start], to = line.points[end];
    const f32 chord = lengthXZ(to - from), height = lengthXZ(line.points[middle] - (from + to) * 0.5f);
    return std::min(height * 0.5f + platform::safeDivide(chord * chord, height * 8), straight);
}

f32 BendRecord::HeadingChange(const TrackLine& line, int start, int end, bool closed) {
    f32 change = heading(line, end, closed) - heading(line, start, closed);
    if (change < -pi)
        change += 2 * pi;
    else if (change > pi)
        change -= 2 * pi;
    return change * degrees;
}

}  // namespace corvanta
