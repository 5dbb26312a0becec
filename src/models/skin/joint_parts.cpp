#include "models/skin/joint_parts.h"

#include <algorithm>

#include "models/skin/skin_file.h"
#include "models/skin/skin_packets.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/renderer.h"
#include "render/shaders/model_shaders.h"
#include "render/textures/texture.h"

namespace corvanta {

namespace {

JointEntry readUnpackedEntry(ValueReader& file, const Material& material) {
    const HString bone = BoneHash(ReadName(file));
    std::vector<RawJointStrip> strips(file.count(sizeof(i32)));
    for (RawJointStrip& strip : strips)
        strip = file.list<RawJointVertex>();
    return {bone, BuildJointMesh(std::move(strips), material.texture != nullptr, material.overlayOpacity)};
}

JointEntry readPackedEntry(ValueReader& file) {
    const HString bone = file.get<HString>();
    file.get<i32>();
    return {bone, StoredPacket::Read(file, file.count(1))};
}

// A group with the matrices of its entries.
struct PosedGroup {
    void DrawLit(const SkinDrawParams& params) const {
        for (size_t i = 0; i < entries.size(); i++) {
            GetSkinShader().WriteObjectHeader(*bones[i], params.lighting.directionMatrix,
                                              params.lighting.colourMatrix, SkinShader::Rigid,
                                              params.clipFlag, false);
            EmitDmaCall(entries[i].mesh.data.get());
        }
    }
    void DrawMirroring(bool clipFlag) const {
        for (size_t i = 0; i < entries.size(); i++) {
            SendTransform(GetSkinShader(), SkinShader::RigidOverlay, *bones[i], clipFlag, true);
            EmitDmaCall(entries[i].mesh.data.get());
        }
    }

    std::span<const JointEntry> entries;
    const Matrix* const* bones;
};

}  // namespace

void JointResource::Read(ValueReader& file, SkinForm form) {
    constexpr size_t leastEntryBytes = 1 + sizeof(i32);
    materials.Read(file, form);
    if (form == SkinForm::Packed)
        file.get<i32>();
    for (const Material& material : materials) {
        JointGroup& group = groups.emplace_back();
        if (material.texture && material.overlayTexture && material.overlayOpacity > 0)
            group.method = JointGroup::Method::Overlay;
        for (u32 left = file.count(leastEntryBytes); left > 0 && !file.damaged; left--)
            group.entries.push_back(form == SkinForm::Packed ? readPackedEntry(file)
                                                             : readUnpackedEntry(file, material));
    }
}

bool JointResource::BonesResolve(const SkeletonPose& pose) const {
    for (const JointGroup& group : groups)
        for (const JointEntry& entry : group.entries)
            if (!pose.HasBone(entry.boneHash))
                return false;
    return true;
}

void JointResource::SetDrawMode(StringRef materialName, DrawMode mode) {
    const HString name = CleanMaterialName(materialName).hash();
    for (size_t i = 0; i < groups.size(); i++)
        if (materials[i].Takes(name))
            groups[i].method =
                mode == DrawMode::Plain ? JointGroup::Method::Plain : JointGroup::Method::FullBright;
}

JointInstance::JointInstance(JointResource& parts, SkeletonPose& pose)
    : resource(&parts), materials(parts.materials) {
    for (const JointGroup& group : parts.groups)
        for (const JointEntry& entry : group.entries)
            boneMatrices.push_back(pose.GetBoneMatrix(entry.boneHash));
}

template <class DrawOverlay>
void JointInstance::draw(const SkinDrawParams& params, DrawOverlay drawOverlay) const {
    const Matrix* const* bones = boneMatrices.data();
    for (size_t i = 0; i < resource->groups.size(); i++) {
        const JointGroup& group = resource->groups[i];
        const PosedGroup posed{group.entries, bones};
        bones += group.entries.size();

        Texture::Bind(materials[i].texture);
        if (group.method == JointGroup::Method::FullBright) {
            SkinDrawParams bright{.clipFlag = params.clipFlag};
            bright.lighting.directionMatrix.r3 = {1, 1, 1, 1};  // w is the opacity
            posed.DrawLit(bright);
            continue;
        }
        posed.DrawLit(params);
        if (group.method == JointGroup::Method::Overlay)
            drawOverlay(posed, materials[i]);
    }
}

void JointInstance::DrawPassA(const SkinRenderBlock& block) const {
    draw({.clipFlag = block.clipFlag}, [&block](const PosedGroup& group, const Material& material) {
        Texture* const mirrored = g_SkinResourceManager->overrideTexture;
        SetBlendModeVu(platform::truncToInt(material.overlayOpacity * block.opacity * 128), Blend::Added);
        Texture::Bind(mirrored ? mirrored : material.overlayTexture);
        group.DrawMirroring(block.clipFlag);
        SetBlendModeVu(0, Blend::ByAlpha);
        if (block.endPacket)
            block.endPacket->Emit();
    });
}

void JointInstance::DrawPassB(const SkinDrawParams& params) const {
    draw(params, [&params](const PosedGroup& group, Material& material) {
        constexpr int share = 31;         // of 128
        material.overlayOpacity = 0.25f;  // from now on DrawPassA reflects as strongly
        SetBlendModeVu(share, Blend::Added);
        Texture::Bind(g_SkinResourceManager->overrideTexture);
        g_SkinResourceManager->noDepthWritePacket.Emit();
        group.DrawMirroring(params.clipFlag);
        SetBlendModeVu(0, Blend::ByAlpha);
    });
}

}  // namespace corvanta
