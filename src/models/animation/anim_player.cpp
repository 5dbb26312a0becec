#include "models/animation/anim_player.h"

namespace corvanta {

void AnimPlayer::Play(const AnimResource* anim, QuatSkeleton* skeleton, f32 startTime) {
    animation = anim;
    time = startTime;
    if (speed == 0)
        speed = 1;
    if (!animation)
        return;
    states.assign(animation->channels.size(), {});
    Rebind(skeleton);
    for (size_t i = 0; i < states.size(); i++)
        animation->channels[i].Reset(states[i]);
}

void AnimPlayer::Rebind(QuatSkeleton* skeleton) {
    for (size_t i = 0; animation && i < states.size(); i++)
        states[i].bone = skeleton ? skeleton->FindQuatBone(animation->channels[i].nameHash) : nullptr;
}

void AnimPlayer::Advance() {
    if (!animation || speed == 0)
        return;
    time += speed * g_SkinResourceManager->timeStep;
    if (loop && animation->length < time)
        time = 0;
}

void AnimPlayer::Evaluate(f32 weight) {
    for (size_t i = 0; animation && i < states.size(); i++)
        animation->channels[i].Evaluate(states[i], weight, time);
}

AnimBlendLayer::AnimBlendLayer(QuatSkeleton* posed, const AnimResource* anim) : target(posed) {
    const size_t usualChannels = target ? target->bones.size() : 0;
    bones.reserve(usualChannels);
    boneMap.reserve(usualChannels);
    player.Reserve(usualChannels);
    SetAnimation(anim);
}

void AnimBlendLayer::SetAnimation(const AnimResource* anim) {
    bones.clear();
    boneMap.clear();
    if (anim)
        for (const AnimChannel& channel : anim->channels) {
            bones.push_back({channel.nameHash});
            boneMap.push_back(target ? target->FindQuatBone(channel.nameHash) : nullptr);
        }
    player.Play(anim, this, 0);
}

void AnimBlendLayer::Update(f32 blend) {
    player.Advance();
    player.Evaluate(1);
    for (size_t i = 0; i < bones.size(); i++)
        if (QuatBone* const bone = boneMap[i]) {
            bone->rotation = Quaternion::Slerp(bone->rotation, bones[i].rotation, blend);
            bone->translation += (bones[i].translation - bone->translation) * blend;
        }
}

}  // namespace corvanta
