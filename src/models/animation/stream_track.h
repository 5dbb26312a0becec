#pragma once

#include "core/streams/stored_values.h"
#include "models/skin/skeleton_pose.h"

namespace corvanta {

struct BoneSample {
    Quaternion rotation = noRotation;
    v4f translation{0, 0, 0, 1}, scale{1, 1, 1, 1};
};

// A bone of a stream, and where its values are in each frame.
class StreamBone {
public:
    void Read(ValueReader& file, int& frameBytes);  // adds the bone's bytes to those of the bones before it

    // Values that the frames don't hold are at rest; without a frame, all are.
    BoneSample Decode(const char* frame, const char* nextFrame, f32 fraction) const;

    HString nameHash = noName;

private:
    struct Layout;

    BoneSample rest;
    const Layout* layout = nullptr;
    int frameOffset = 0;
};

// The movement of one skeleton in a stream, and the models that follow it.
class StreamTrack {
public:
    void Bind(SkeletonPose& pose);  // the pose must outlive the track's last Pose
    bool IsBound() const { return !poses.empty(); }
    void Pose(const char* frame, const char* nextFrame, f32 fraction) const;

    String name;
    std::vector<StreamBone> bones;

private:
    // Writes to a model's bone of either family, or to none.
    struct BoneWriter {
        void Apply(const BoneSample& sample) const;

        QuatBone* quatBone = nullptr;
        MatrixBone* matrixBone = nullptr;
    };

    std::vector<SkeletonPose*> poses;
    std::vector<BoneWriter> writers;  // pose by pose, one for each bone
};

}  // namespace corvanta
