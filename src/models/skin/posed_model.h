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
// common. Set the skeleton first, then call Load any number of times. A missing or damaged file is reported
// in one line, and the model does without it. `models/model_drawing.h` draws these models.
class PosedModel : public SkeletonPose {
public:
    ~PosedModel() override;

    // Reads the packed file, whose name has "ps2" added, or else the file itself; neither if another model
    // has already loaded it. Skins and parts that need a bone the skeleton lacks are left out.
    void Load(StringRef baseName);
    static void SetTextureFolderFor(StringRef baseName);  // "mip", beside the folder of the file

    // If `shared`, the texture changes for all models of the same files, except those with textures of their
    // own.
    void SwapTexture(StringRef fromName, StringRef toPath, bool shared);
    void SetTexture(StringRef name, Texture* texture, bool shared);
    void SetDrawMode(StringRef materialName, DrawMode mode);  // of rigid parts, and always shared

    void EvaluatePose() { player.Evaluate(1); }
    int IsVisible();  // the verdict on `bounds`: negative outside the view, positive when it needs clipping

    HString textureSetHash = StringRef("default").hash();  // a label for the model's owner
    AnimPlayer player;
    BoundingBox bounds;
    i32 cullMatrixIndex = 0;  // the matrix that carries `bounds`: 0 the root, 1 the first bone
    std::vector<SkinInstance> skins;
    std::vector<JointInstance> jointParts;
    std::vector<Attachment*> attachments;

protected:
    enum class Blocks { One, Many };  // the number of blocks of each kind in a packed file

    explicit PosedModel(Blocks inPackedFile);

    template <class Family>
    void LoadSkeleton(StringRef path, bool (Family::*read)(StringRef));

    std::vector<SkinResource*> resources;  // the model holds one reference to each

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
    // Earlier ones are kept, as players and streams may still write to them.
    std::vector<std::unique_ptr<Skeleton>> ownSkeletons;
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
    // Call both instead of SetSkeleton. The lender must outlive this model.
    void ShareSkeleton(const SkeletonPose& lender);
    void ShareBoneMatrices(SkeletonPose& lender) { BorrowMatrices(lender); }

    void AddAnimation(StringRef path);        // takes the next index, even if it can't be read
    int FindAnimation(StringRef name) const;  // 0 for an unknown name
    void PlayAnimation(int index);
    void PlayAnimation(StringRef name) { PlayAnimation(FindAnimation(name)); }
    void SetAnimTime(f32 time);

    std::vector<const AnimResource*> animations;
};

}  // namespace corvanta
