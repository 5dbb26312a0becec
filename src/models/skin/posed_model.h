#pragma once

#include "models/animation/anim_player.h"
#include "models/skin/deformed_skin.h"
#include "models/skin/joint_parts.h"
#include "render/scene/box.h"

namespace corvanta {

// Something that is drawn whenever its model is.
class Attachment {
public:
    virtual void Draw(bool clipFlag) = 0;

protected:
    ~Attachment() = default;
};

// A pose with the skins and rigid parts that follow it: all that SkinnedModel and AnimatedModel have in
// common. First comes the skeleton, then any number of Loads. A file that is missing or damaged gives one
// line, and the model goes without it. `models/model_drawing.h` draws them.
class PosedModel : public SkeletonPose {
public:
    ~PosedModel() override;

    // From the packed file, whose name has "ps2" added, or else from the file itself; from neither when
    // another model has it. What needs a bone that the skeleton lacks is left out.
    void Load(StringRef baseName);
    static void SetTextureFolderFor(StringRef baseName);  // "mip", beside the folder of the file

    // Shared: for all models of the same files, but for those that have changed a texture on their own.
    void SwapTexture(StringRef fromName, StringRef toPath, bool shared);
    void SetTexture(StringRef name, Texture* texture, bool shared);
    void SetDrawMode(StringRef materialName, DrawMode mode);  // of rigid parts, and always shared

    void EvaluatePose() { player.Evaluate(1); }
    int IsVisible();  // the verdict on its box: negative outside the view, positive when it needs clipping

    HString textureSetHash = StringRef("default").hash();  // a label for its owner
    AnimPlayer player;
    BoundingBox bounds;
    i32 cullMatrixIndex = 0;  // the matrix that carries the box: 0 the root, 1 the first bone
    std::vector<SkinInstance> skins;
    std::vector<JointInstance> jointParts;
    std::vector<Attachment*> attachments;

protected:
    enum class Blocks { One, Many };  // of each kind, in a packed file

    explicit PosedModel(Blocks inPackedFile);

    template <class Family>
    void LoadSkeleton(StringRef path, bool (Family::*read)(StringRef));

    std::vector<SkinResource*> resources;  // it has one reference to each

private:
    template <class Block>
    bool attachRegistered(StringRef baseName);
    template <class Block>
    void attachNew(StringRef baseName, std::vector<std::unique_ptr<Block>> read);
    template <class Block>
    String blockName(StringRef baseName, int index) const;
    void attach(JointResource& parts);
    void attach(DeformedSkin& skin);

    const Blocks blocks;
    std::vector<std::unique_ptr<Skeleton>>
        ownSkeletons;  // players and streams may still write to earlier ones
};

// A model whose bones are matrices, and which draws itself.
class SkinnedModel : public PosedModel {
public:
    SkinnedModel() : PosedModel(Blocks::One) {}

    void SetSkeleton(StringRef path);

    void UpdateAndDraw();  // when it is visible
    void DrawSwitched(bool clipFlag);
    void Draw(const SkinDrawParams& params);
};

// A model that plays animations, or follows the bones of another.
class AnimatedModel : public PosedModel {
public:
    AnimatedModel() : PosedModel(Blocks::Many) {}

    void SetSkeleton(StringRef path);
    void SetSkeletonBinary(StringRef path);
    // Both in place of SetSkeleton. The lender outlives it.
    void ShareSkeleton(const SkeletonPose& lender);
    void ShareBoneMatrices(SkeletonPose& lender) { BorrowMatrices(lender); }

    void AddAnimation(StringRef path);        // takes the next number, also when it can't be read
    int FindAnimation(StringRef name) const;  // 0 for an unknown one
    void PlayAnimation(int index);
    void PlayAnimation(StringRef name) { PlayAnimation(FindAnimation(name)); }
    void SetAnimTime(f32 time);

    std::vector<const AnimResource*> animations;
};

}  // namespace corvanta
