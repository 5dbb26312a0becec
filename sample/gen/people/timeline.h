#pragma once

#include <deque>

#include "sample/gen/people/actor.h"

namespace corvanta::samplegen::people {

// A scene of figures and props, each on a track. A loop has no jump if all tracks end as they began.
class Timeline {
public:
    static constexpr int framesPerSecond = 30;
    using Motion = std::function<std::vector<Matrix>(f32 seconds)>;  // all bones, in the timeline's space

    explicit Timeline(f32 seconds) : duration(seconds) {}
    Timeline(const Timeline&) = delete;  // its tracks refer to its actors

    // A track carries the lengths of the bones, so it fits only models of its own rig.
    Actor& addActor(const std::string& track, const Physique& physique, const Acting& acting);
    Actor& addActor(const std::string& track, const Physique& physique, const Rig& rig, const Acting& acting);
    void addProp(const std::string& track, const Rig& rig, Place place);  // moved as a whole
    void addTrack(const std::string& track, const Rig& rig, Motion motion);

    std::vector<Matrix> bonesAt(const std::string& track, f32 time) const { return find(track).motion(time); }

    std::string streamFile() const;
    std::string animFile(const std::string& track) const { return animFile(track, 0, duration); }
    // A stretch of the track. If `only` names bones, the file has no others.
    std::string animFile(const std::string& track, f32 from, f32 until,
                         const std::vector<std::string>& only = {}) const;

    const f32 duration;

private:
    struct Track {
        std::string name;
        Rig rig;
        Motion motion;
    };

    const Track& find(const std::string& track) const;

    std::deque<Actor> actors;
    std::vector<Track> tracks;
};

}  // namespace corvanta::samplegen::people
