#include "sample/gen/people/acting.h"

#include <stdexcept>

namespace corvanta::samplegen::people {

namespace {

v4f withHeading(const Waypoint& at) { return {at.position.x, at.position.y, at.position.z, at.heading}; }

// The harmonic mean of the rates on both sides, so that the path never swings beyond a waypoint.
v4f rateAt(const std::vector<Waypoint>& path, const Waypoint* at) {
    if (at == &path.front() || at == &path.back())
        return {};
    const auto rateFrom = [](const Waypoint* from) {
        return (withHeading(from[1]) - withHeading(from[0])) * (1 / (from[1].time - from[0].time));
    };
    const auto mean = [](f32 a, f32 b) { return a * b > 0 ? 2 * a * b / (a + b) : 0; };
    const v4f before = rateFrom(at - 1), after = rateFrom(at);
    return {mean(before.x, after.x), mean(before.y, after.y), mean(before.z, after.z),
            mean(before.w, after.w)};
}

}  // namespace

f32 Acting::take(const Pose& pose, f32 start, f32 seconds) { return play({{seconds, pose}}, start); }

f32 Acting::play(const std::vector<KeyPose>& movement, f32 start, f32 pace, bool mirrored) {
    constexpr f32 slack = 1e-3f;
    if (start < keys.back().time - slack)
        throw std::runtime_error("a movement begins at " + std::to_string(start) +
                                 " s, before the last one is over");
    if (start > keys.back().time)
        keys.push_back({start, keys.back().pose});
    for (const KeyPose& key : movement)
        keys.push_back({start + key.time / pace, mirrored ? key.pose.mirrored() : key.pose});
    return keys.back().time;
}

void Acting::go(f32 start, const Waypoint& to) {
    if (const Waypoint last = path.back(); start > last.time)
        path.push_back({start, last.position, last.heading});
    path.push_back(to);
}

Pose Acting::poseAt(f32 time) const {
    const KeySpan span(keys, time);
    return blend(span.from->pose, span.to->pose, span.eased);
}

// A cubic Hermite curve.
Matrix Acting::groundAt(f32 time) const {
    if (path.empty())
        return {};
    const KeySpan span(path, time);
    const f32 t = span.linear, seconds = span.to->time - span.from->time;
    const v4f from = withHeading(*span.from), to = withHeading(*span.to);
    const v4f at = from + (to - from) * span.eased +
                   (rateAt(path, span.from) * (1 - t) - rateAt(path, span.to) * t) * (t * (1 - t) * seconds);
    return placed(at, turned(0, at.w));
}

}  // namespace corvanta::samplegen::people
