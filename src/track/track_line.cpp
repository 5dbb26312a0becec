#include "track/track_line.h"

#include <algorithm>

#include "platform/numbers.h"

namespace corvanta {
namespace {

f32 squaredDistance(v4f a, v4f b) { return dotXZ(a - b, a - b); }

}  // namespace

TrackLine::TrackLine(StringRef lineName, std::vector<v4f> linePoints)
    : name(lineName),
      points(std::move(linePoints)),
      pointCount(i32(points.size())),
      reciprocal(u32((u64(1) << 32) / std::max(points.size(), size_t(1)))) {}

int TrackLine::FindNearestPoint(v4f pos) const {
    int nearest = 0;
    f32 least = squaredDistance(points[0], pos);
    for (int i = 1; i < pointCount; i++) {
        const f32 distance = squaredDistance(points[i], pos);
        if (distance < least) {
            least = distance;
            nearest = i;
        }
    }
    return nearest;
}

int TrackLine::FindNearestPointAtHeight(v4f pos) const {
    int nearest = 0;
    f32 least = platform::largest;
    for (int i = 0; i < pointCount; i++) {
        const f32 distance = squaredDistance(points[i], pos);
        if (distance < least && std::abs(pos.y - points[i].y) < 4) {
            least = distance;
            nearest = i;
        }
    }
    return nearest;
}

int TrackLine::WalkToNearestPoint(v4f pos, int last) const {
    constexpr int farthest = 40;
    f32 least = squaredDistance(points[last], pos);
    const int ahead = Wrap(last + 1);
    const int step = squaredDistance(points[ahead], pos) < least ? 1 : -1;
    for (int walked = 0; walked < farthest; walked++) {
        const int neighbour = Wrap(last + step);
        const f32 distance = squaredDistance(points[neighbour], pos);
        if (!(distance < least))
            break;
        least = distance;
        last = neighbour;
    }
    return last;
}

TrackLine::Place TrackLine::LocateAt(int nearest, v4f pos) const {
    Place behind{nearest, 0, 0}, ahead = behind;
    ProjectOnSegment(points[Wrap(nearest - 1)], points[nearest], pos, behind.t, behind.offset);
    ProjectOnSegment(points[nearest], points[Wrap(nearest + 1)], pos, ahead.t, ahead.offset);
    behind.t -= 1;
    return std::abs(behind.offset) < std::abs(ahead.offset) ? behind : ahead;
}

TrackLine::Place TrackLine::LocateOpenAt(int nearest, v4f pos) const {
    if (nearest > 0 && nearest < pointCount - 1)
        return LocateAt(nearest, pos);
    const int from = nearest == 0 ? 0 : nearest - 1;
    Place place{nearest, 0, 0};
    ProjectOnSegment(points[from], points[Wrap(from + 1)], pos, place.t, place.offset);
    return place;
}

v4f TrackLine::Interpolate(f32 t) const {
    const f32 whole = std::floor(t);
    const int index = Wrap(platform::truncToInt(whole));
    return points[index] + GetDelta(index, 1) * (t - whole);
}

void TrackLine::ProjectOnSegment(v4f a, v4f b, v4f pos, f32& t, f32& offset) {
    const v4f along = b - a, from = pos - a;
    const f32 squaredLength = dotXZ(along, along);
    t = squaredLength > 0 ? dotXZ(from, along) / squaredLength : 0;

    const v4f beside = pos - (t < 0 ? a : t > 1 ? b : a + along * t);
    offset = lengthXZ(beside);
    if (beside.x * along.z - beside.z * along.x < 0)
        offset = -offset;
}

int TrackLine::ClampNeighbours(int& previous, int& index, int& next) const {
    const int old = index, end = pointCount - 1;
    index = u32(old) < u32(end) ? std::max(old, 1) : end - 1;
    index = std::clamp(index, 0, end);
    previous = std::max(index - 1, 0);
    next = std::min(index + 1, end);
    return index - old;
}

int TrackLine::ClampWindow(int& a, int& b, int step) const {
    const int old = a, end = pointCount - 1;
    b = a + step;
    if (b < 0) {
        b = 0;
        a = step < 0 ? end : step;
    }
    if (b > end) {
        b = end;
        a = end - step;
    }
    a = std::clamp(a, 0, end);
    return a - old;
}

}  // namespace corvanta
