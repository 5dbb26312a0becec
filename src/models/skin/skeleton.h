#pragma once

#include <vector>

#include "core/maths/matrix.h"
#include "models/skin/skin_resource_manager.h"

namespace corvanta {

class MatrixSkeleton;
class QuatSkeleton;

// Files and callers use several names for the hands and the focus; this gives the usual one.
StringRef NormaliseBoneName(StringRef name);
inline HString BoneHash(StringRef name) { return NormaliseBoneName(name).hash(); }

inline constexpr Quaternion noRotation{{0, 0, 0, 1}};

// A bone's matrices are in its parent's space, or in the model's if it has no parent. Parents come before
// their children.
struct MatrixBone {
    HString nameHash = noName;
    i32 parent = -1;
    Matrix localMatrix, restMatrix;
};

struct QuatBone {
    HString nameHash = noName;  // a tag in the skeletons of heads
    i32 parent = -1;
    Quaternion rotation = noRotation, restRotation = noRotation;
    v4f translation{0, 0, 0, 1}, restTranslation{0, 0, 0, 1};
    v4f scale{1, 1, 1, 1}, restScale{1, 1, 1, 1};  // for poses that apply it; children don't inherit it
};

// A named point on a bone.
struct SkeletonMarker {
    HString nameHash = noName;
    v4f position{0, 0, 0, 1};
    i32 bone = -1;  // -1: on the model itself
};

// Named bones. The registered skeleton is a pattern: every model poses a copy of its own.
class Skeleton {
public:
    virtual ~Skeleton() = default;

    virtual int BoneCount() const = 0;
    virtual int FindBoneIndex(HString name) const = 0;  // -1 when there is none; "focus" falls back to bone 0
    virtual MatrixBone* FindMatrixBone(HString) { return nullptr; }
    virtual QuatBone* FindQuatBone(HString) { return nullptr; }
    virtual MatrixSkeleton* AsMatrixSkeleton() { return nullptr; }
    virtual QuatSkeleton* AsQuatSkeleton() { return nullptr; }
    bool UsesQuaternions() { return AsQuatSkeleton() != nullptr; }
};

class MatrixSkeleton : public SkinResource, public Skeleton {
public:
    bool Load(StringRef path);  // ".skel"

    int BoneCount() const override { return int(bones.size()); }
    int FindBoneIndex(HString name) const override;
    MatrixBone* FindMatrixBone(HString name) override;
    MatrixSkeleton* AsMatrixSkeleton() override { return this; }

    std::vector<MatrixBone> bones;
};

class QuatSkeleton : public Skeleton, public SkinResource {
public:
    bool LoadMatrixFile(StringRef path);  // ".skel", with its markers
    bool LoadBinary(StringRef path);      // ".skelps2"

    int BoneCount() const override { return int(bones.size()); }
    int FindBoneIndex(HString name) const override;
    QuatBone* FindQuatBone(HString name) override;
    QuatSkeleton* AsQuatSkeleton() override { return this; }

    std::vector<QuatBone> bones;
    std::vector<SkeletonMarker> markers;
};

}  // namespace corvanta
