#pragma once

#include <span>

#include "models/skin/material_list.h"
#include "models/skin/skeleton_pose.h"
#include "models/skin/skin_draw_params.h"
#include "models/stored_packet.h"

namespace corvanta {

// A rigid mesh on a bone.
struct JointEntry {
    HString boneHash = noName;
    StoredPacket mesh;
};

// The meshes of one material.
struct JointGroup {
    enum class Method { Plain, Overlay, FullBright };

    Method method = Method::Plain;
    std::vector<JointEntry> entries;
};

enum class DrawMode { Plain, FullBright };

// The rigid parts of a model: a helmet, a wheel gun, a lamp.
class JointResource : public SkinResource {
public:
    void Read(ValueReader& file, SkinForm form);

    bool BonesResolve(const SkeletonPose& pose) const;
    void SetDrawMode(StringRef materialName, DrawMode mode);  // the material then loses its overlay

    MaterialList materials;
    std::vector<JointGroup> groups;  // one for each material
};

// Rigid parts on the bones of one model. The skin shader must be current when they are drawn.
class JointInstance {
public:
    // The pose must have all the parts' bones. Both must outlive the instance.
    JointInstance(JointResource& parts, SkeletonPose& pose);

    void DrawPassA(const SkinRenderBlock& block) const;  // in the scene's lights
    void DrawPassB(const SkinDrawParams& params) const;

    JointResource* resource;
    InstanceMaterials materials;

private:
    template <class DrawOverlay>
    void draw(const SkinDrawParams& params, DrawOverlay drawOverlay) const;

    std::vector<const Matrix*> boneMatrices;  // one for each entry, group by group
};

}  // namespace corvanta
