#include "scenery/set_pieces/podium_head.h"

#include <algorithm>
#include <cmath>

#include "models/model_drawing.h"
#include "scenery/set_pieces/ceremony_script.h"

namespace corvanta {
namespace {

Matrix movedInItself(const Matrix& frame, v4f offset) {
    return {frame.r0, frame.r1, frame.r2, offset * frame};
}

}  // namespace

SkinDrawParams SoftlyLit(bool clipFlag) {
    SkinDrawParams params{.clipFlag = clipFlag};
    Matrix& colours = params.lighting.colourMatrix;
    for (v4f* row : {&colours.r0, &colours.r1, &colours.r2})
        *row *= 0.5f;
    return params;
}

PodiumHead::PodiumHead(const Character& builder, StringRef file, AnimatedModel& body, Cap kind)
    : PodiumHead(builder, file, body.GetBoneMatrixByName("head"), body.GetBoneMatrixByName("neck"), kind,
                 "lo") {}

PodiumHead::PodiumHead(const Character& builder, StringRef file, const Matrix* headBone,
                       const Matrix* neckBone, Cap kind, StringRef detailPrefix)
    : head(headBone), neck(neckBone) {
    builder.Load(file, detailPrefix, model, poses);
    model.textureSetHash = CleanMaterialName(file).hash();
    model.bounds.SetCube(0.5f);
    face.SetPoses(&poses);
    face.SetModel(&model);
    if (kind == Cap::None)
        return;
    cap.SetSkeleton(podium::capSkeleton);
    cap.Load(podium::capSkin);
    if (kind == Cap::Lumo)
        cap.SwapTexture(podium::capTexture, podium::otherCapTextureFile, false);
}

void PodiumHead::Draw(bool animate, bool attach) {
    constexpr v4f inNeck{0, -0.05f, -0.05f, 1};
    if (!head || !neck)
        return;
    if (attach) {
        model.SetRootMatrix(movedInItself(*neck, inNeck));
        cap.SetRootMatrix(movedInItself(*head, podium::capInHead));
    }
    const int verdict = model.IsVisible();
    if (verdict < 0)
        return;
    if (attach) {
        face.Update(animate);
        FollowHeadBone();
    }
    Model::DrawSkinned(model, SoftlyLit(verdict > 0));
    Model::DrawSkinnedSwitched(cap, verdict > 0);
}

// Three poses turn the skull on the neck as the body's bone is turned.
void PodiumHead::FollowHeadBone() {
    const auto weight = [](v4f ofHead, v4f ofNeck) {
        constexpr f32 weightOfRadian = -15;
        return weightOfRadian * std::asin(std::clamp(dot(ofHead, ofNeck), -1.0f, 1.0f));
    };
    face.ApplyPose(poses.poseHEDB, weight(head->r2, neck->r1));
    face.ApplyPose(poses.poseHEDS, weight(head->r1, neck->r0));
    face.ApplyPose(poses.poseHEDT, weight(head->r2, neck->r0));
    if (QuatSkeleton* const skeleton = model.QuatBones(); skeleton && !skeleton->bones.empty())
        skeleton->bones[0].rotation = noRotation;
}

}  // namespace corvanta
