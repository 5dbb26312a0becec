#include "sample/gen/people/timeline.h"

#include <stdexcept>

#include "models/animation/anim_resource.h"
#include "sample/gen/people/skin_files.h"

namespace corvanta::samplegen::people {

namespace {

// One bone in its parent's space, frame by frame.
struct SampledBone {
    bool turns() const {
        return std::ranges::any_of(rotations, [this](v4f q) {
            return std::min(length(q - rotations[0]), length(q + rotations[0])) > 1e-4f;
        });
    }
    bool moves() const {
        return std::ranges::any_of(translations,
                                   [this](v4f p) { return length(p - translations[0]) > 1e-4f; });
    }
    std::string translationBytes(size_t frame) const {
        return bytesOf(translations[frame].x, translations[frame].y, translations[frame].z);
    }

    std::string name;
    std::vector<Quaternion> rotations = {};
    std::vector<v4f> translations = {};
};

std::vector<SampledBone> sampleBones(const Rig& rig, const Timeline::Motion& motion, f32 from, int frames) {
    std::vector<SampledBone> bones;
    for (const Rig::Joint& joint : rig.bones)
        bones.push_back({joint.name});
    for (int frame = 0; frame < frames; frame++) {
        const std::vector<Matrix> local =
            rig.inParents(motion(from + f32(frame) / Timeline::framesPerSecond));
        for (size_t i = 0; i < bones.size(); i++) {
            bones[i].rotations.push_back(Quaternion::FromMatrix(local[i]));
            bones[i].translations.push_back(local[i].r3);
        }
    }
    return bones;
}

int framesIn(f32 seconds) { return int(std::lround(seconds * Timeline::framesPerSecond)); }

std::string channelBytes(const SampledBone& bone) {
    constexpr i32 version = 100;
    constexpr f32 margin = 0.25f / AnimChannel::keysPerSecond;  // the loader truncates times
    const bool turns = bone.turns(), moves = bone.moves();
    const size_t keys = turns || moves ? bone.rotations.size() : 0;
    std::string bytes = storedName(bone.name) + bytesOf(version, u32(keys), i32(moves), i32(turns),
                                                        bone.translations[0], bone.rotations[0]);
    for (size_t key = 0; key < keys; key++)
        bytes += bytesOf(f32(key) / Timeline::framesPerSecond + margin) +
                 (turns ? bytesOf(bone.rotations[key]) : "") + (moves ? bone.translationBytes(key) : "");
    return bytes;
}

}  // namespace

Actor& Timeline::addActor(const std::string& track, const Physique& physique, const Acting& acting) {
    return addActor(track, physique, figureRig(physique), acting);
}

Actor& Timeline::addActor(const std::string& track, const Physique& physique, const Rig& rig,
                          const Acting& acting) {
    Actor& actor = actors.emplace_back(track, physique, rig, acting, duration);
    addTrack(track, rig, [&actor](f32 time) { return actor.bonesAt(time); });
    return actor;
}

void Timeline::addProp(const std::string& track, const Rig& rig, Place place) {
    addTrack(track, rig, [rest = rig.restPose(), place = std::move(place)](f32 time) {
        std::vector<Matrix> bones = rest;
        const Matrix where = place(time);
        for (Matrix& bone : bones)
            bone = bone * where;
        return bones;
    });
}

void Timeline::addTrack(const std::string& track, const Rig& rig, Motion motion) {
    tracks.push_back({track, rig, std::move(motion)});
}

const Timeline::Track& Timeline::find(const std::string& track) const {
    const auto found = std::ranges::find(tracks, track, &Track::name);
    if (found == tracks.end())
        throw std::runtime_error("a timeline has no track \"" + track + '"');
    return *found;
}

std::string Timeline::animFile(const std::string& track, f32 from, f32 until,
                               const std::vector<std::string>& only) const {
    const Track& played = find(track);
    std::vector<SampledBone> bones = sampleBones(played.rig, played.motion, from, framesIn(until - from) + 1);
    std::erase_if(bones, [&](const SampledBone& bone) {
        return !only.empty() && !std::ranges::count(only, bone.name);
    });
    std::string bytes = bytesOf(0, until - from, u32(bones.size()));
    for (const SampledBone& bone : bones)
        bytes += channelBytes(bone);
    return bytes;
}

std::string Timeline::streamFile() const {
    constexpr f32 frameTime = 1.0f / framesPerSecond;
    constexpr f32 margin = 0.01f;  // of a frame; the loader truncates their count
    constexpr i32 kindMoves = 1, kindTurns = 2;
    std::vector<std::string> frames(size_t(framesIn(duration)));

    std::string names, bones;
    for (const Track& track : tracks) {
        names += storedName(track.name) + bytesOf(u32(track.rig.bones.size()));
        bones += bytesOf(0, 0);
        for (const SampledBone& bone : sampleBones(track.rig, track.motion, 0, int(frames.size()))) {
            const bool turns = bone.turns(), moves = bone.moves();
            bones += bytesOf(moves * kindMoves + turns * kindTurns, bone.rotations[0], bone.translations[0],
                             v4f{}, 0) +
                     storedName(bone.name);
            for (size_t i = 0; i < frames.size(); i++)
                frames[i] += (turns ? bytesOf(PackedQuat{}, PackedQuat::Pack(bone.rotations[i])) : "") +
                             (moves ? bone.translationBytes(i) : "");
        }
    }
    std::string bytes =
        bytesOf(0, (f32(frames.size()) + margin) * frameTime, frameTime, u32(tracks.size())) + names + bones;
    for (const std::string& frame : frames)
        bytes += frame;
    return bytes;
}

}  // namespace corvanta::samplegen::people
