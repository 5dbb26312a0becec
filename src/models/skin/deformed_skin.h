#pragma once

#include "models/skin/material_list.h"
#include "models/skin/skeleton_pose.h"
#include "models/skin/skin_draw_params.h"
#include "models/skin/skin_packets.h"

namespace corvanta {

// A smooth surface whose vertices follow two bones each.
class DeformedSkin : public SkinResource {
public:
    void Read(ValueReader& file, SkinForm form);

    bool BonesResolve(const SkeletonPose& pose) const;

    MaterialList materials;
    std::vector<HString> boneHashes;
    std::vector<SkinBatch> batches;

private:
    void readUnpacked(ValueReader& file);
    void readPacked(ValueReader& file);
    bool isSound(const RawSkinPiece& piece) const;
    SkinBatch readBatch(ValueReader& file) const;
};

// A skin on the bones of one model. The skin shader must be current when it is drawn.
class SkinInstance {
public:
    // The pose must have all the skin's bones. Both must outlive the instance.
    SkinInstance(DeformedSkin& surface, SkeletonPose& pose);

    void Draw(const SkinDrawParams& params) const;

    const DeformedSkin* skin;
    InstanceMaterials materials;

private:
    f32 overlayOpacity(const SkinMesh& mesh) const;
    void drawOverlays(const SkinBatch& batch, bool clipFlag) const;

    std::vector<const Matrix*> boneMatrices;  // in the order of the skin's list
};

}  // namespace corvanta
