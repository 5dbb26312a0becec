#pragma once

#include "sample/gen/crew/choreography.h"

namespace corvanta::samplegen::crew {

// What one man of the crew does, in seconds from a cue such as the car's arrival.
class Worker {
public:
    struct Spot {
        f32 x, z, heading;
    };

    Worker(const PoseBook& book, f32 cueTime, const std::string& pose, Spot spot)
        : acting(book[pose]), poses(book), cue(cueTime) {
        acting.path.push_back({0, {spot.x, 0, spot.z}, spot.heading});
    }

    Worker& take(const std::string& pose, f32 from, f32 until) {
        acting.take(poses[pose], cue + from, until - from);
        return *this;
    }
    Worker& go(Spot spot, f32 from, f32 until) {
        acting.go(cue + from, {cue + until, {spot.x, 0, spot.z}, spot.heading});
        return *this;
    }

    // These copy what he does, so they must come after all of it.
    Place carrying(const Matrix& offset) const {  // from the ground under him
        return [plan = acting, offset](f32 time) { return offset * plan.groundAt(time); };
    }
    Matrix groundAt(f32 seconds) const { return acting.groundAt(cue + seconds); }
    Actor& enter(Timeline& timeline, const std::string& track) const {
        return timeline.addActor(track, crewBuild, acting);
    }

    Acting acting;

private:
    const PoseBook& poses;
    const f32 cue;
};

constexpr f32 always = 100;  // seconds: longer than any stop

// A fist round a bar that lies across in front of the man, thumb inwards.
inline Matrix acrossGrip(Side side, v4f place) { return placed(place, turned(0, -90 * signOf(side))); }

}  // namespace corvanta::samplegen::crew
