#pragma once

#include "models/animation/anim_resource.h"

namespace corvanta {

// Plays one animation onto the bones of a skeleton. Without an animation it does nothing and is finished.
class AnimPlayer {
public:
    void Reserve(size_t channels) { states.reserve(channels); }  // so that Play allocates nothing

    // Both are borrowed, and either may be null. A speed of 0 becomes 1.
    void Play(const AnimResource* anim, QuatSkeleton* skeleton, f32 startTime);
    void Rebind(QuatSkeleton* skeleton);

    void Advance();             // by the frame's time step; a loop restarts at exactly 0
    void Evaluate(f32 weight);  // writes the bones; the weight scales their heights only

    bool IsFinished() const { return WillFinish(0); }
    bool WillFinish(f32 within) const { return !animation || animation->length <= time + within; }

    const AnimResource* animation = nullptr;
    f32 speed = 1;
    f32 time = 0;  // seconds
    bool loop = false;

private:
    std::vector<ChannelState> states;  // one for each channel
};

// Lays an animation over a skeleton that something else has posed. It is a skeleton itself, with a bone for
// each channel.
class AnimBlendLayer : public QuatSkeleton {
public:
    AnimBlendLayer(QuatSkeleton* posed, const AnimResource* anim);  // borrowed; either may be null

    void SetAnimation(const AnimResource* anim);
    // Advances, and moves the target's bones towards the animation by the fraction `blend`. It doesn't mark
    // the target's pose as changed.
    void Update(f32 blend);

    AnimPlayer player;

private:
    QuatSkeleton* target;
    std::vector<QuatBone*> boneMap;  // the target's bone for each of the layer's own, or null
};

}  // namespace corvanta
