#include "models/skin/skeleton.h"

#include <algorithm>

#include "models/skin/skin_file.h"

namespace corvanta {

namespace {

template <class Bones>
auto* boneNamed(Bones& bones, HString name) {
    const auto bone = std::ranges::find_if(bones, [name](const auto& b) { return b.nameHash == name; });
    return bone == bones.end() ? nullptr : &*bone;
}

template <class Bones>
int indexOfBone(const Bones& bones, HString name) {
    if (const auto* const bone = boneNamed(bones, name))
        return int(bone - bones.data());
    return !bones.empty() && name == StringRef("focus").hash() ? 0 : -1;
}

// A bone whose parent doesn't come before it becomes a root.
i32 readParent(ValueReader& file, ptrdiff_t child) {
    const i32 parent = file.get<i32>();
    return parent >= 0 && parent < child ? parent : -1;
}

std::vector<MatrixBone> readMatrixBones(ValueReader& file) {
    constexpr size_t headerWords = 3, leastBoneBytes = 1 + sizeof(i32) + sizeof(Matrix);
    for (size_t i = 0; i < headerWords; i++)
        file.get<i32>();
    std::vector<MatrixBone> bones(file.count(leastBoneBytes));
    for (MatrixBone& bone : bones) {
        bone.nameHash = BoneHash(ReadName(file));
        bone.parent = readParent(file, &bone - bones.data());
        bone.localMatrix = bone.restMatrix = file.get<Matrix>();
    }
    return bones;
}

}  // namespace

StringRef NormaliseBoneName(StringRef name) {
    constexpr StringRef synonyms[][2] = {
        {"left_hand", "lefthand"}, {"right_hand", "righthand"}, {"crotch", "focus"}};
    for (const auto& [other, usual] : synonyms)
        if (name == other || name == usual)
            return usual;
    return name;
}

bool MatrixSkeleton::Load(StringRef path) {
    return ReadSkinFile(path, [this](ValueReader& file) { bones = readMatrixBones(file); });
}

int MatrixSkeleton::FindBoneIndex(HString name) const { return indexOfBone(bones, name); }

MatrixBone* MatrixSkeleton::FindMatrixBone(HString name) { return boneNamed(bones, name); }

bool QuatSkeleton::LoadMatrixFile(StringRef path) {
    return ReadSkinFile(path, [this](ValueReader& file) {
        for (const MatrixBone& stored : readMatrixBones(file)) {
            QuatBone& bone = bones.emplace_back(QuatBone{stored.nameHash, stored.parent});
            bone.rotation = bone.restRotation = Quaternion::FromMatrix(stored.restMatrix);
            bone.translation = bone.restTranslation = stored.restMatrix.r3;
        }
        if (file.stream.remaining() > 0)
            markers.resize(file.count(2 + sizeof(v4f)));
        for (SkeletonMarker& marker : markers) {
            marker.nameHash = ReadName(file).hash();
            marker.position = file.get<v4f>();
            marker.position.w = 1;
            marker.bone = FindBoneIndex(ReadName(file).hash());
        }
    });
}

bool QuatSkeleton::LoadBinary(StringRef path) {
    return ReadSkinFile(path, [this](ValueReader& file) {
        constexpr size_t boneBytes = 88;
        file.get<i32>();
        bones.resize(file.count(boneBytes));
        for (QuatBone& bone : bones) {
            bone.nameHash = file.get<HString>();
            bone.parent = readParent(file, &bone - bones.data());
            bone.rotation = file.get<Quaternion>();
            bone.translation = file.get<v4f>();
            bone.restRotation = file.get<Quaternion>();
            bone.restTranslation = file.get<v4f>();
            bone.scale = bone.restScale = file.get<v4f>();
        }
    });
}

int QuatSkeleton::FindBoneIndex(HString name) const { return indexOfBone(bones, name); }

QuatBone* QuatSkeleton::FindQuatBone(HString name) { return boneNamed(bones, name); }

}  // namespace corvanta
