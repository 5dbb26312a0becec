#pragma once

#include "sample/gen/people/footwork.h"

namespace corvanta::samplegen::people {

// A fist on something: in the middle of `grip`, with its thumb along the z axis of `grip`.
struct Reach {
    Side side;
    f32 from, until;  // it holds on between these times
    Place grip;
    f32 ease = 0.4f;  // seconds for the movement there, and for the one back
};

// A figure that acts: its bones at any time, with arms and legs solved.
class Actor {
public:
    // The rig is the physique's, and may have further bones.
    Actor(std::string trackName, const Physique& build, Rig bones, Acting plan, f32 seconds);

    void reach(Reach what) { reaches.push_back(std::move(what)); }
    void drive(const std::string& furtherBone, Place place) {
        driven[rig.find(furtherBone)] = std::move(place);
    }

    // Places for what the figure carries; the actor must outlive them. Its arms count as the poses have them,
    // without their reaches, so a hand can reach for what the other hand or the chest carries.
    Place on(Bone bone, const Matrix& offset = {}) const;
    Place inFist(Side side) const { return on(onSide(side, LeftHand), fistInHand(side, physique)); }

    // The bones in the timeline's space. Throws, with track and time, when a hand can't reach its place.
    std::vector<Matrix> bonesAt(f32 time) const;

    const std::string name;
    const Physique physique;
    const Rig rig;

private:
    class Body;

    Pose livingPose(f32 time) const;
    Body unreaching(f32 time) const;

    const Acting acting;
    const f32 duration;
    const Footwork footwork;
    std::vector<Reach> reaches;
    std::map<int, Place> driven;
};

}  // namespace corvanta::samplegen::people
