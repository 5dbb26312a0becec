#include "models/skin/posed_model.h"

#include <algorithm>

#include "core/streams/memory_streams.h"
#include "models/model_drawing.h"
#include "models/skin/skin_file.h"
#include "render/scene/visibility.h"

namespace corvanta {

namespace {

template <class Block>
std::vector<std::unique_ptr<Block>> readBlocks(ValueReader& file, SkinForm form, u32 count) {
    std::vector<std::unique_ptr<Block>> blocks;
    while (blocks.size() < count && !file.damaged)
        blocks.emplace_back(std::make_unique<Block>())->Read(file, form);
    return blocks;
}

}  // namespace

PosedModel::PosedModel(Blocks inPackedFile) : blocks(inPackedFile) {
    constexpr f32 generousRadius = 5;
    bounds.SetCube(generousRadius);
}

PosedModel::~PosedModel() {
    skins.clear();
    jointParts.clear();
    for (SkinResource* resource : resources)
        g_SkinResourceManager->Release(resource);
}

template <class Family>
void PosedModel::LoadSkeleton(StringRef path, bool (Family::*read)(StringRef)) {
    Family* pattern = g_SkinResourceManager->Find<Family>(path);
    if (!pattern) {
        auto loaded = std::make_unique<Family>();
        if (!(*loaded.*read)(path))
            return;
        pattern = g_SkinResourceManager->Register(std::move(loaded), path);
    }
    resources.push_back(pattern);
    if (auto copy = std::make_unique<Family>(*pattern); SetSkeleton(copy.get()))
        ownSkeletons.push_back(std::move(copy));
}

void PosedModel::Load(StringRef baseName) {
    const bool foundParts = attachRegistered<JointResource>(baseName);
    if (attachRegistered<DeformedSkin>(baseName) || foundParts)
        return;

    const String packedName(baseName, "ps2");
    std::unique_ptr<Input> stream = Input::open(packedName);
    const SkinForm form = stream && stream->remaining() > 0 ? SkinForm::Packed : SkinForm::Unpacked;
    if (form == SkinForm::Unpacked)
        stream = Input::open(baseName);
    if (stream)  // read as a whole, since textures are opened while it is parsed
        stream = std::make_unique<InputMem>(std::move(stream));

    std::vector<std::unique_ptr<JointResource>> newParts;
    std::vector<std::unique_ptr<DeformedSkin>> newSkins;
    SetTextureFolderFor(baseName);
    const bool isSound = ReadSkinFile(
        form == SkinForm::Packed ? StringRef(packedName) : baseName, stream.get(), [&](ValueReader& file) {
            if (form == SkinForm::Unpacked)
                file.get<std::array<i32, 4>>();  // a header
            const bool counted = form == SkinForm::Packed && blocks == Blocks::Many;
            newParts = readBlocks<JointResource>(file, form, counted ? file.count(sizeof(i32)) : 1);
            const i32 skinCount = counted ? i32(file.count(sizeof(i32))) : file.get<i32>();
            const bool hasSkin = blocks == Blocks::Many ? skinCount != 0 : skinCount > 0;
            newSkins = readBlocks<DeformedSkin>(file, form, counted ? skinCount : hasSkin);
        });
    SetTextureFolderFor("");
    if (!isSound)
        return;
    attachNew(baseName, std::move(newParts));
    attachNew(baseName, std::move(newSkins));
}

template <class Block>
String PosedModel::blockName(StringRef baseName, int index) const {
    return {baseName, std::is_same_v<Block, JointResource> ? "joint" : "skin",
            blocks == Blocks::Many ? dec(index) : String()};
}

template <class Block>
bool PosedModel::attachRegistered(StringRef baseName) {
    int found = 0;
    while (found == 0 || blocks == Blocks::Many) {
        Block* const block = g_SkinResourceManager->Find<Block>(blockName<Block>(baseName, found));
        if (!block)
            break;
        attach(*block);
        found++;
    }
    return found > 0;
}

template <class Block>
void PosedModel::attachNew(StringRef baseName, std::vector<std::unique_ptr<Block>> read) {
    for (int i = 0; i < std::ssize(read); i++)
        attach(*g_SkinResourceManager->Register(std::move(read[i]), blockName<Block>(baseName, i)));
}

// Blocks that don't fit this skeleton are held too: the next model must find all blocks of a file, or none.
void PosedModel::attach(JointResource& parts) {
    resources.push_back(&parts);
    if (parts.BonesResolve(*this))
        jointParts.emplace_back(parts, *this);
}

void PosedModel::attach(DeformedSkin& skin) {
    resources.push_back(&skin);
    if (skin.BonesResolve(*this))
        skins.emplace_back(skin, *this);
}

void PosedModel::SetTextureFolderFor(StringRef baseName) {
    String path = baseName;
    path.replaceCharExact('/', '\\');
    const StringRef above = path.beforeLast("\\").beforeLast("\\");
    g_SkinResourceManager->SetTexturePath(above.empty() ? String() : String(above, "\\mip"));
}

void PosedModel::SwapTexture(StringRef fromName, StringRef toPath, bool shared) {
    const auto hasMaterial = [fromName](const auto& instance) {
        return instance.materials.Contains(fromName);
    };
    if (std::ranges::any_of(skins, hasMaterial) || std::ranges::any_of(jointParts, hasMaterial))
        SetTexture(fromName, SkinTexture(toPath, true), shared);
}

void PosedModel::SetTexture(StringRef name, Texture* texture, bool shared) {
    for (SkinInstance& skin : skins)
        skin.materials.SetTexture(name, texture, shared);
    for (JointInstance& parts : jointParts)
        parts.materials.SetTexture(name, texture, shared);
}

void PosedModel::SetDrawMode(StringRef materialName, DrawMode mode) {
    for (JointInstance& parts : jointParts)
        parts.resource->SetDrawMode(materialName, mode);
}

int PosedModel::IsVisible() {
    return Model::UpdateClipFlags(bounds,
                                  matrices[size_t(cullMatrixIndex) < matrices.size() ? cullMatrixIndex : 0]);
}

void SkinnedModel::SetSkeleton(StringRef path) { LoadSkeleton(path, &MatrixSkeleton::Load); }

void SkinnedModel::UpdateAndDraw() { SceneModel::UpdateAndDraw(*this); }

void SkinnedModel::DrawSwitched(bool clipFlag) { Model::DrawSkinnedSwitched(*this, clipFlag); }

void SkinnedModel::Draw(const SkinDrawParams& params) { Model::DrawSkinnedSwitched(*this, params); }

void AnimatedModel::SetSkeleton(StringRef path) { LoadSkeleton(path, &QuatSkeleton::LoadMatrixFile); }

void AnimatedModel::SetSkeletonBinary(StringRef path) { LoadSkeleton(path, &QuatSkeleton::LoadBinary); }

void AnimatedModel::ShareSkeleton(const SkeletonPose& lender) {
    if (MatricesAreBorrowed())
        skeleton = lender.skeleton;
    else
        SkeletonPose::SetSkeleton(lender.skeleton);
}

void AnimatedModel::AddAnimation(StringRef path) {
    AnimResource* animation = g_SkinResourceManager->Find<AnimResource>(path);
    if (!animation) {
        animation = g_SkinResourceManager->Register(std::make_unique<AnimResource>(), path);
        animation->Load(path);
    }
    resources.push_back(animation);
    animations.push_back(animation);
    player.Reserve(animation->channels.size());
}

int AnimatedModel::FindAnimation(StringRef name) const {
    const auto found =
        std::ranges::find_if(animations, [name](const AnimResource* a) { return a->name == name; });
    return found == animations.end() ? 0 : int(found - animations.begin());
}

void AnimatedModel::PlayAnimation(int index) {
    if (size_t(index) < animations.size())
        player.Play(animations[index], QuatBones(), 0);
}

void AnimatedModel::SetAnimTime(f32 time) {
    player.time = time;
    EvaluatePose();
    SetChanged(true);
}

}  // namespace corvanta
