#include "scenery/set_pieces/marshal_figure.h"

#include <algorithm>

#include "models/model_drawing.h"

namespace corvanta {

MarshalFigure::MarshalFigure(bool wearsShades) {
    const auto file = [](StringRef name) { return String("Skins\\Marshal\\Marshal\\", name); };
    body.SetSkeleton(file("Skeleton.skel"));
    body.Load(file("Body.skin"));
    body.Load(file("flag.skin"));
    if (wearsShades)
        body.Load(file("Shades.skin"));
    for (const StringRef name : {"Idle.anim", "Steady.anim", "Wave.anim", "Down.anim"})
        body.AddAnimation(file(name));
    body.PlayAnimation(Idle);
    body.bounds.Set({-3, -1, -3}, {3, 2, 3});

    box.SetSkeleton("Skins\\Marshal\\Box\\Skeleton.skel");
    box.Load("Skins\\Marshal\\Box\\Box.skin");

    cloth.Init(2, 5, 1, 1.6f);
    cloth.attachMatrix = body.GetBoneMatrixByName("flagpole");
    cloth.poleDirection = {0, 1, 0, 0};
    cloth.ambient = 48;
    cloth.diffuse = 16;
}

void MarshalFigure::MoveTo(int postIndex, const MarshalPost& place) {
    post = postIndex;
    needsPlacement = true;
    PlayAnimation(Idle);
    body.SetRootMatrix(place.transform);
}

void MarshalFigure::Refresh(const MarshalPost& place, v4f eye) {
    constexpr f32 trueSizeUpTo = 20, largestFrom = 220;  // m; distant flags are larger, to be recognisable
    constexpr f32 largestScale = 4, hoist = 0.6f, linkLength = 0.3f;
    const f32 distance = length(place.transform.r3 - eye);
    const f32 farness = std::clamp((distance - trueSizeUpTo) / (largestFrom - trueSizeUpTo), 0.0f, 1.0f);
    const f32 scale = 1 + (largestScale - 1) * farness;
    cloth.cellWidth = hoist * scale;
    cloth.cellHeight = linkLength * scale;

    box.SetRootMatrix(place.transform);
    body.SetRootMatrix(place.transform);
    body.player.speed = 2;
    body.player.Advance();
    body.EvaluatePose();
    body.UpdateBones();
    if (std::exchange(needsPlacement, false))
        cloth.Reset();
    cloth.Update();
}

bool MarshalFigure::IsReadyForSignal() const {
    constexpr f32 seconds = 0.05f;
    return body.player.WillFinish(seconds);
}

void MarshalFigure::Signal(std::optional<FlagSignal> call) {
    if (call && IsFlagDown()) {
        flag = call->flag;
        PlayAnimation(Steady);
    } else if (!call || call->flag != flag) {
        if (!IsFlagDown())
            PlayAnimation(Down);
    } else if (call->waved) {
        PlayAnimation(Wave);
    }
    body.player.loop = animation == Wave && call->waved;
}

std::optional<MarshalFlag> MarshalFigure::ShownFlag() const {
    const bool isPutAway = animation == Idle || (animation == Down && body.player.IsFinished());
    return isPutAway || !cloth.attachMatrix ? std::nullopt : std::optional(flag);
}

void MarshalFigure::DrawBody(const MarshalPost& place) {
    SkinDrawParams params{.clipFlag = body.IsVisible() > 0};
    Matrix& light = params.lighting.directionMatrix;
    for (v4f* row : {&light.r0, &light.r1, &light.r2, &light.r3})
        *row *= place.brightness;
    light.r3.w = 1;
    Model::DrawSkinnedSwitched(body, params);
    if (place.hasBox)
        Model::DrawSkinnedSwitched(box, params);
}

void MarshalFigure::PlayAnimation(Animation next) {
    if (std::exchange(animation, next) == next)
        return;
    body.PlayAnimation(next);
    body.player.loop = false;
}

}  // namespace corvanta
