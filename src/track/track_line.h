#pragma once

#include <vector>

#include "core/maths/vector.h"
#include "core/text/string.h"

namespace corvanta {

// A named curve of the track, open from its first point to its last, or closed to a ring. It never changes
// once it is loaded. Everything is measured in x and z; y is up.
class TrackLine {
public:
    // Where something is beside the line; index + t is its place along it.
    struct Place {
        int index;   // of the point
        f32 t;       // onward from the point, in points
        f32 offset;  // m, positive to the right
    };

    TrackLine(StringRef lineName, std::vector<v4f> linePoints);

    bool HasPoint(int index) const { return u32(index) < u32(pointCount); }

    // x modulo the number of points, without a division. It is exact within two rounds of up to 32,767
    // points, and always an index of the line.
    int Wrap(int x) const { return int(u64(u32(x) * reciprocal + reciprocal / 2) * u32(pointCount) >> 32); }

    // From one point of a ring to another, the shorter way; below 0 when that is backwards.
    int PointsBetween(int from, int to) const {
        const int ahead = to >= from ? to - from : to - from + pointCount;
        return 2 * ahead < pointCount ? ahead : ahead - pointCount;
    }

    // The share of the whole line that this many points make up.
    f32 ShareOf(f32 count) const { return count * (1 / f32(pointCount)); }

    // Searches over all points; of equally near ones the first is taken.
    int FindNearestPoint(v4f pos) const;
    int FindNearestPointAtHeight(v4f pos) const;  // among those less than 4 m above or below; 0 without any

    // The search for something that moves little by little: from its last point to the neighbours, as long as
    // they are nearer, over at most 40 points.
    int WalkToNearestPoint(v4f pos, int last) const;

    Place Locate(v4f pos) const { return LocateAt(FindNearestPointAtHeight(pos), pos); }
    Place LocateAt(int nearest, v4f pos) const;  // on the nearer of the two segments at a known point
    Place LocateOpen(v4f pos) const { return LocateOpenAt(FindNearestPointAtHeight(pos), pos); }
    Place LocateOpenAt(int nearest, v4f pos) const;  // no segment joins the ends; at the last point t is
                                                     // counted from the one before it

    v4f GetDelta(int index, int step) const { return points[Wrap(index + step)] - points[index]; }
    v4f Interpolate(f32 t) const;  // between two points

    // t is 0 at a and 1 at b and goes on beyond them; the offset is the distance to the segment itself.
    static void ProjectOnSegment(v4f a, v4f b, v4f pos, f32& t, f32& offset);

    // For lines that aren't closed. They answer how far `index` and `a` were moved.
    int ClampNeighbours(int& previous, int& index, int& next) const;  // three points in a row
    int ClampWindow(int& a, int& b, int step) const;                  // from a to b = a + step

    String name;
    std::vector<v4f> points;
    i32 pointCount;

private:
    u32 reciprocal;  // 2^32 / pointCount
};

}  // namespace corvanta
