#pragma once

#include "sample/gen/people/key_poses.h"
#include "sample/gen/people/place.h"

namespace corvanta::samplegen::people {

// Where a figure is at a time. It stops where two waypoints in a row are alike, and at both ends of its path.
struct Waypoint {
    f32 time;
    v4f position;     // on the ground
    f32 heading = 0;  // 0 faces +z, 90 faces +x; it needn't be the direction of the path
};

// What a figure does, in the order of time. Its feet find their steps by themselves, whenever its path or its
// stance asks for them; they begin up to 0.7 s before the path does.
struct Acting {
    explicit Acting(const Pose& first) : keys{{0, first}} {}

    // These keep the last pose until the start, and return the time at which they are over.
    f32 take(const Pose& pose, f32 start, f32 seconds);
    f32 play(const std::vector<KeyPose>& movement, f32 start, f32 pace = 1, bool mirrored = false);

    void go(f32 start, const Waypoint& to);  // until the start it stays where it was

    Pose poseAt(f32 time) const;
    Matrix groundAt(f32 time) const;  // under the figure

    std::vector<KeyPose> keys;
    std::vector<Waypoint> path;  // none: at the origin
    f32 liveliness = 1;          // of its breath and its shifts of weight; those repeat with the timeline
};

}  // namespace corvanta::samplegen::people
