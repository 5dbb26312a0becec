#include "models/animation/stream_track.h"

#include <array>
#include <cstring>

#include "models/animation/packed_quat.h"
#include "models/skin/skin_file.h"

namespace corvanta {

// Offsets in a bone's part of a frame.
struct StreamBone::Layout {
    static constexpr int absent = -1;

    int bytes = 0;
    int packedRotation = absent, rotation = absent, translation = absent, scale = absent;
};

namespace {

template <class T>
T valueInFrame(const char* place) {
    T value;
    std::memcpy(&value, place, sizeof value);
    return value;
}

v4f pointInFrame(const char* place) {
    const auto [x, y, z] = valueInFrame<std::array<f32, 3>>(place);
    return {x, y, z, 1};
}

}  // namespace

void StreamBone::Read(ValueReader& file, int& frameBytes) {
    static constexpr Layout kinds[] = {
        {},
        {.bytes = 12, .translation = 0},
        {.bytes = 12, .packedRotation = 6},
        {.bytes = 24, .packedRotation = 6, .translation = 12},
        {.bytes = 12, .scale = 0},
        {.bytes = 24, .translation = 0, .scale = 12},
        {.bytes = 24, .packedRotation = 6, .scale = 12},
        {.bytes = 36, .packedRotation = 6, .translation = 12, .scale = 24},
        {},
        {},
        {.bytes = 32, .rotation = 16},
        {.bytes = 44, .rotation = 16, .translation = 32},
    };
    const u32 kind = file.get<u32>();
    layout = &kinds[kind < std::size(kinds) ? kind : 0];
    frameOffset = std::exchange(frameBytes, frameBytes + layout->bytes);

    rest.rotation = file.get<Quaternion>();
    rest.translation = file.get<v4f>();
    rest.translation.w = 1;
    file.get<std::array<f32, 5>>();  // not needed for playback
    nameHash = BoneHash(ReadName(file));
}

BoneSample StreamBone::Decode(const char* frame, const char* nextFrame, f32 fraction) const {
    BoneSample sample = rest;
    if (!frame)
        return sample;
    const char* const a = frame + frameOffset;
    const char* const b = nextFrame + frameOffset;
    const auto pointAt = [&](int at) {
        return pointInFrame(a + at) + (pointInFrame(b + at) - pointInFrame(a + at)) * fraction;
    };

    if (const int at = layout->packedRotation; at != Layout::absent)
        sample.rotation = Quaternion::Slerp(valueInFrame<PackedQuat>(a + at).Unpack(),
                                            valueInFrame<PackedQuat>(b + at).Unpack(), fraction);
    if (const int at = layout->rotation; at != Layout::absent)
        sample.rotation =
            Quaternion::Slerp(valueInFrame<Quaternion>(a + at), valueInFrame<Quaternion>(b + at), fraction);
    if (layout->translation != Layout::absent)
        sample.translation = pointAt(layout->translation);
    if (layout->scale != Layout::absent)
        sample.scale = pointAt(layout->scale);
    return sample;
}

void StreamTrack::BoneWriter::Apply(const BoneSample& sample) const {
    if (quatBone) {
        quatBone->rotation = sample.rotation;
        quatBone->translation = sample.translation;
        quatBone->scale = sample.scale;
    } else if (matrixBone) {
        const Matrix m = Matrix::FromQuaternion(sample.rotation);
        matrixBone->localMatrix = {m.r0 * sample.scale.x, m.r1 * sample.scale.y, m.r2 * sample.scale.z,
                                   sample.translation};
    }
}

void StreamTrack::Bind(SkeletonPose& pose) {
    poses.push_back(&pose);
    Skeleton* const skeleton = pose.skeleton;
    for (const StreamBone& bone : bones)
        writers.push_back(skeleton ? BoneWriter{skeleton->FindQuatBone(bone.nameHash),
                                                skeleton->FindMatrixBone(bone.nameHash)}
                                   : BoneWriter());
}

void StreamTrack::Pose(const char* frame, const char* nextFrame, f32 fraction) const {
    for (size_t i = 0; IsBound() && i < bones.size(); i++) {
        const BoneSample sample = bones[i].Decode(frame, nextFrame, fraction);
        for (size_t writer = i; writer < writers.size(); writer += bones.size())
            writers[writer].Apply(sample);
    }
    for (SkeletonPose* pose : poses) {
        pose->SetChanged(true);
        pose->EnsurePose();
    }
}

}  // namespace corvanta
