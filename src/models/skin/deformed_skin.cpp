#include "models/skin/deformed_skin.h"

#include <algorithm>

#include "models/skin/skin_file.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/shaders/model_shaders.h"
#include "render/textures/texture.h"

namespace corvanta {

namespace {

constexpr f32 faintestSkinOverlay = 0.1f;

// The bones' matrices already lead to world space, so a skin's own matrix is the identity.
void writeSkinHeader(const SkinDrawParams& params, SkinShader::Mode mode) {
    GetSkinShader().WriteObjectHeader({}, params.lighting.directionMatrix, params.lighting.colourMatrix, mode,
                                      params.clipFlag, mode == SkinShader::DeformedOverlay);
}

void emitSkinMesh(const SkinMesh& mesh, bool clipFlag) {
    if (mesh.packet.data)
        EmitPacketVariant(GetSkinShader(), mesh.packet.data.get(), clipFlag);
}

}  // namespace

void DeformedSkin::Read(ValueReader& file, SkinForm form) {
    if (form == SkinForm::Packed)
        readPacked(file);
    else
        readUnpacked(file);
}

void DeformedSkin::readUnpacked(ValueReader& file) {
    boneHashes.resize(file.count(1));
    for (HString& bone : boneHashes)
        bone = BoneHash(ReadName(file));
    file.get<i32>();
    materials.Read(file, SkinForm::Unpacked);

    std::vector<RawSkinPiece> pieces(file.count(sizeof(RawSkinPiece::boneTable) + sizeof(i32)));
    for (RawSkinPiece& piece : pieces) {
        file.read(&piece.boneTable, sizeof piece.boneTable);
        piece.strips.resize(file.count(2 * sizeof(i32)));
        for (RawSkinStrip& strip : piece.strips)
            strip = {std::max(file.get<i32>(), 0), file.list<RawSkinVertex>()};
        file.damaged |= !isSound(piece);
    }
    if (!file.damaged)
        batches = BuildSkinBatches(pieces);
}

// Entries of the table that no vertex uses may hold anything.
bool DeformedSkin::isSound(const RawSkinPiece& piece) const {
    const auto isBone = [&](u32 entry) {
        return entry < RawSkinPiece::maxBones && piece.boneTable[entry] < boneHashes.size();
    };
    return std::ranges::all_of(piece.strips, [&](const RawSkinStrip& strip) {
        return strip.material < std::ssize(materials) &&
               std::ranges::all_of(strip.vertices, [&](const RawSkinVertex& v) {
                   return isBone(v.boneA) && (v.weightA >= 1 || isBone(v.boneB));
               });
    });
}

void DeformedSkin::readPacked(ValueReader& file) {
    file.get<i32>();
    boneHashes = file.list<HString>();
    materials.Read(file, SkinForm::Packed);
    for (u32 left = file.count((2 + SkinBatch::maxBones) * sizeof(i32)); left > 0 && !file.damaged; left--)
        batches.push_back(readBatch(file));
}

SkinBatch DeformedSkin::readBatch(ValueReader& file) const {
    const auto readPacket = [&file] {
        const u32 bytes = file.count(1);
        return bytes > 0 ? StoredPacket::Read(file, bytes) : StoredPacket();
    };
    SkinBatch batch;
    batch.meshes.resize(file.count(3 * sizeof(i32)));
    for (SkinMesh& mesh : batch.meshes) {
        mesh.material = file.get<i32>();
        file.damaged |= mesh.material >= std::ssize(materials);
        readPacket();  // strips that don't blend are never drawn
        mesh.packet = readPacket();
    }
    const u32 count = file.get<u32>();
    const auto bones = file.get<std::array<u32, SkinBatch::maxBones>>();
    file.damaged |= count > bones.size();
    if (!file.damaged)
        batch.bones.assign(bones.begin(), bones.begin() + count);
    file.damaged |= std::ranges::any_of(batch.bones, [this](u32 bone) { return bone >= boneHashes.size(); });
    return batch;
}

bool DeformedSkin::BonesResolve(const SkeletonPose& pose) const {
    return std::ranges::all_of(boneHashes, [&pose](HString bone) { return pose.HasBone(bone); });
}

SkinInstance::SkinInstance(DeformedSkin& surface, SkeletonPose& pose)
    : skin(&surface), materials(surface.materials) {
    for (const HString bone : surface.boneHashes)
        boneMatrices.push_back(pose.GetBoneMatrix(bone));
}

void SkinInstance::Draw(const SkinDrawParams& params) const {
    Matrix palette[SkinBatch::maxBones];
    for (const SkinBatch& batch : skin->batches) {
        writeSkinHeader(params, SkinShader::Deformed);
        std::ranges::transform(batch.bones, palette, [this](u32 bone) { return *boneMatrices[bone]; });
        GetSkinShader().SendMatrices(palette, int(batch.bones.size()));

        bool hasOverlay = false;
        for (const SkinMesh& mesh : batch.meshes) {
            if (mesh.material >= 0)
                Texture::Bind(materials[mesh.material].texture);
            emitSkinMesh(mesh, params.clipFlag);
            hasOverlay |= overlayOpacity(mesh) > faintestSkinOverlay;
        }
        if (hasOverlay)
            drawOverlays(batch, params.clipFlag);
    }
}

f32 SkinInstance::overlayOpacity(const SkinMesh& mesh) const {
    return mesh.material < 0 ? 0 : materials[mesh.material].overlayOpacity;
}

void SkinInstance::drawOverlays(const SkinBatch& batch, bool clipFlag) const {
    const SkinResourceManager& manager = *g_SkinResourceManager;
    writeSkinHeader({.clipFlag = clipFlag}, SkinShader::DeformedOverlay);
    Texture::Bind(manager.overrideTexture);
    manager.additiveBlendPacket.Emit();
    EmitGsRegisters({{gs::TEST_1, gs::depthGreaterOrEqual}});
    for (const SkinMesh& mesh : batch.meshes)
        if (overlayOpacity(mesh) >= faintestSkinOverlay) {
            Texture::Bind(materials[mesh.material].overlayTexture);
            emitSkinMesh(mesh, clipFlag);
        }
    manager.normalBlendPacket.Emit();
    EmitGsRegisters({{gs::TEST_1, gs::depthGreater}});
}

}  // namespace corvanta
