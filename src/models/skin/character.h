#pragma once

#include <array>

#include "models/skin/posed_model.h"

namespace corvanta {

// Packs the first four characters, padded with blanks; the first is the lowest byte. Tags name poses and, as
// `HString{tag}`, the bones of heads.
constexpr u32 StringToChunkTag(StringRef text) {
    u32 tag = 0;
    for (int i = 0; i < 4; i++)
        tag |= u32(u8(i < text.length ? text.text[i] : ' ')) << 8 * i;
    return tag;
}

// The change that one pose makes to one bone, as it is stored.
struct PoseKey {
    static constexpr f32 translationSteps = 4096, scaleSteps = 128;  // steps in a value of 1

    Quaternion Rotation() const;

    std::array<u16, 4> rotation;     // in place of the rest rotation
    std::array<i16, 3> translation;  // added to the rest translation
    std::array<u8, 3> scale;         // added to the rest scale
};

struct PoseChannel {
    HString boneKey;
    std::vector<PoseKey> keys;  // one for each pose
};

// The expressions of one head: a ".poses" file.
class PoseLibrary {
public:
    void Read(StringRef path);  // empty when it can't be read

    int IndexOfPose(u32 tag) const;  // -1 when there is none
    int IndexOfPoseName(StringRef name) const { return IndexOfPose(StringToChunkTag(name)); }

    std::vector<u32> poseTags;
    std::vector<PoseChannel> channels;
    int poseHEDT = -1, poseHEDB = -1, poseHEDS = -1;  // the head turned, bent down and tilted
};

// The sets from which all faces draw their random poses.
enum class PoseSet { Speech, Micro, Happy, Sad, Bored };
void LoadPoseSets();             // from "Skins\Poses.txt"
u32 RandomPoseTag(PoseSet set);  // 0 from an empty set

// Builds heads. The first Character loads the pose sets.
class Character {
public:
    Character();

    // For "Folder\Name.dmk" this reads the files prefix + Name + ".skelps2", ".skin" and ".poses" in the same
    // folder. The prefix is "lo" or "hi".
    void Load(StringRef fileName, StringRef prefix, AnimatedModel& model, PoseLibrary& poses) const;
};

// Keeps a face alive: fades from one random pose to the next, slowly for speech and quickly for small
// movements.
class PosePlayer {
public:
    // Both are borrowed, and can be set in either order.
    void SetPoses(const PoseLibrary* library);
    void SetModel(AnimatedModel* head);

    void Update(bool animate);             // once a frame; starts from the bones at rest
    void ApplyPose(int pose, f32 weight);  // added to the bones' current pose; ignored for an unknown number

private:
    struct Fade {
        int previous = 0, next = 0;  // poses
        f32 timer = 0;               // 0 to 1
    };

    void bind();
    void advance(Fade& fade, f32 step, PoseSet set) const;

    const PoseLibrary* poses = nullptr;
    AnimatedModel* model = nullptr;
    std::vector<QuatBone*> bones;  // for each channel, or null
    Fade speech, micro;
};

}  // namespace corvanta
