#include "models/skin/skeleton_pose.h"

#include <algorithm>

namespace corvanta {

bool SkeletonPose::SetSkeleton(Skeleton* bones) {
    if (handedOut)
        return false;
    skeleton = bones;
    ownMatrices.assign(size_t(bones ? bones->BoneCount() : 0) + 1, Matrix());
    matrices = ownMatrices;
    SetChanged(true);
    EnsurePose();
    SetChanged(true);
    return true;
}

void SkeletonPose::BorrowMatrices(SkeletonPose& lender) {
    if (handedOut)
        return;
    matrices = lender.matrices;
    lender.handedOut = true;
}

void SkeletonPose::SetRootMatrix(const Matrix& m) {
    matrices[0] = m;
    SetChanged(true);
}

void SkeletonPose::UpdateBones(int firstBone, int lastBone) {
    const QuatSkeleton* const family = QuatBones();
    const int end = family ? std::min(lastBone, posedBones()) : 0;
    for (int i = firstBone; i < end; i++) {
        const QuatBone& bone = family->bones[i];
        Matrix local = Matrix::FromQuaternion(bone.rotation);
        local.r3 = bone.translation;
        matrices[i + 1] = local * matrices[bone.parent + 1];
    }
    for (int i = firstBone; applyBoneScale && i < end; i++) {
        const v4f scale = family->bones[i].scale;
        matrices[i + 1].r0 *= scale.x;
        matrices[i + 1].r1 *= scale.y;
        matrices[i + 1].r2 *= scale.z;
    }
    SetChanged(false);
}

void SkeletonPose::UpdateFromMatrices() {
    const MatrixSkeleton* const family = skeleton ? skeleton->AsMatrixSkeleton() : nullptr;
    const int end = family ? posedBones() : 0;
    for (int i = 0; i < end; i++)
        matrices[i + 1] = family->bones[i].localMatrix * matrices[family->bones[i].parent + 1];
    SetChanged(false);
}

void SkeletonPose::EnsurePose() {
    if (upToDate)
        return;
    if (QuatBones())
        UpdateBones();
    else
        UpdateFromMatrices();
}

Matrix* SkeletonPose::GetBoneMatrix(HString name) {
    const int index = matrixIndex(name);
    if (index == 0)
        return nullptr;
    handedOut = true;
    return &matrices[index];
}

v4f SkeletonPose::GetMarkerPosition(HString name) const {
    if (const QuatSkeleton* const family = QuatBones())
        for (const SkeletonMarker& marker : family->markers)
            if (marker.nameHash == name && marker.bone < posedBones())
                return marker.position * matrices[marker.bone + 1];
    return {0, 0, 0, 1};
}

// Borrowed matrices may be fewer than the bones.
int SkeletonPose::posedBones() const {
    return skeleton ? std::min(skeleton->BoneCount(), int(matrices.size()) - 1) : 0;
}

int SkeletonPose::matrixIndex(HString name) const {
    const int bone = skeleton ? skeleton->FindBoneIndex(name) : -1;
    return bone < posedBones() ? bone + 1 : 0;
}

}  // namespace corvanta
