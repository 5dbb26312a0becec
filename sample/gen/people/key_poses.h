#pragma once

#include <map>

#include "sample/gen/people/rig.h"

namespace corvanta::samplegen::people {

// How a figure of standard height holds itself. Sides are alike: the same numbers give the mirror image.
struct Pose {
    struct Turn {
        f32 pitch = 0, yaw = 0, roll = 0;  // forwards, to its right, to its right
    };
    struct Arm {
        f32 swing = 0, spread = 0;  // forwards and outwards, from hanging down
        f32 twist = 0;              // turns the bent forearm inwards
        f32 elbow = 0;
        f32 roll = 0, flex = 0;  // the palm turns to the back, and bends towards itself
    };
    struct Foot {
        f32 out = 0.1f, ahead = 0;  // on the ground, from the middle
        f32 splay = 0, heel = 0;    // toes outwards; the heel lifted, or below 0 the toes
    };

    Pose mirrored() const;

    v4f hips;                  // from where they are at rest
    Turn pelvis, chest, head;  // each from the one before
    Arm arms[2];               // by Side
    Foot feet[2];
};

Pose blend(const Pose& from, const Pose& to, f32 share);

struct KeyPose {
    f32 time;  // seconds
    Pose pose;
};

// The poses and movements of a table such as tables/poses.txt. Mistakes throw, and name their line.
class PoseBook {
public:
    explicit PoseBook(const std::string& path = "tables/poses.txt");

    const Pose& operator[](const std::string& pose) const;
    const std::vector<KeyPose>& movement(const std::string& name) const;  // times count from its start

private:
    std::string file;
    std::map<std::string, Pose> poses;
    std::map<std::string, std::vector<KeyPose>> movements;
};

}  // namespace corvanta::samplegen::people
