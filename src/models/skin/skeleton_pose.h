#pragma once

#include <span>

#include "models/skin/skeleton.h"

namespace corvanta {

// Where a model and its bones are in the world. Without a skeleton there is only the root.
class SkeletonPose {
public:
    static constexpr int allBones = 999;

    SkeletonPose() = default;
    virtual ~SkeletonPose() = default;
    SkeletonPose(const SkeletonPose&) = delete;
    SkeletonPose& operator=(const SkeletonPose&) = delete;

    // Borrows the skeleton, and starts at the origin with the bones as they are. False, with no effect, once
    // matrices have been handed out.
    bool SetSkeleton(Skeleton* bones);
    void SetChanged(bool changed) { upToDate = !changed; }
    void SetRootMatrix(const Matrix& m);

    // These bring the bones' matrices up to date.
    void UpdateBones(int firstBone = 0, int lastBone = allBones);  // of a QuatSkeleton, excluding lastBone
    void UpdateFromMatrices();                                     // of a MatrixSkeleton
    void EnsurePose();                                             // of either, if anything has changed

    bool HasBone(HString name) const { return matrixIndex(name) > 0; }
    // Null for an unknown bone. The matrix stays where it is for as long as the pose lives.
    Matrix* GetBoneMatrix(HString name);
    Matrix* GetBoneMatrixByName(StringRef name) { return GetBoneMatrix(BoneHash(name)); }
    v4f GetMarkerPosition(HString name) const;  // the origin for an unknown marker
    QuatSkeleton* QuatBones() const { return skeleton ? skeleton->AsQuatSkeleton() : nullptr; }

private:
    std::vector<Matrix> ownMatrices{1};
    bool handedOut = false;

public:
    Skeleton* skeleton = nullptr;
    std::span<Matrix> matrices = ownMatrices;  // the root, then one for each bone
    bool upToDate = false;
    bool applyBoneScale = false;

protected:
    void BorrowMatrices(SkeletonPose& lender);
    bool MatricesAreBorrowed() const { return matrices.data() != ownMatrices.data(); }

private:
    int posedBones() const;
    int matrixIndex(HString name) const;  // 0 for an unknown bone
};

}  // namespace corvanta
