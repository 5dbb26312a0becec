#include "platform/sound/reverb.h"

#include <utility>

namespace platform::sound {
namespace {

constexpr u32 combDelays[] = {1215, 1293, 1390, 1476}, allPassDelays[] = {605, 480};  // samples
constexpr f32 combFeedback = 0.77f, combDamping = 0.3f, allPassFeedback = 0.5f;
constexpr f32 denormalGuard = 1e-20f;  // a tail that dies away would otherwise end in slow arithmetic

}  // namespace

// The reverb keeps running while it isn't heard, so that it doesn't begin suddenly.
void Reverb::add(const MixBlock& in, MixBlock& out) {
    const f32 newDepth = on ? depth : 0;
    const Ramp<f32> ramp{std::exchange(lastDepth, newDepth), newDepth};
    for (u32 i = 0; i < blockFrames; i++)
        out[i] += Stereo{left.pass(in[i].left), right.pass(in[i].right)} * ramp.at(i);
}

Reverb::Side::Side(u32 extraDelay) {
    for (size_t i = 0; i < combs.size(); i++)
        combs[i].length = combDelays[i] + extraDelay;
    for (size_t i = 0; i < allPasses.size(); i++)
        allPasses[i].length = allPassDelays[i] + extraDelay;
}

f32 Reverb::Side::pass(f32 in) {
    f32 out = 0;
    for (size_t i = 0; i < combs.size(); i++) {
        const f32 delayed = combs[i].oldest();
        damped[i] = delayed + (damped[i] - delayed) * combDamping;
        combs[i].push(in + damped[i] * combFeedback + denormalGuard);
        out += delayed / f32(combs.size());
    }
    for (Delay& allPass : allPasses) {
        const f32 delayed = allPass.oldest(), fed = out + delayed * allPassFeedback;
        allPass.push(fed);
        out = delayed - fed * allPassFeedback;
    }
    return out;
}

void Reverb::Side::Delay::push(f32 value) {
    samples[at] = value;
    at = at + 1 < length ? at + 1 : 0;
}

}  // namespace platform::sound
