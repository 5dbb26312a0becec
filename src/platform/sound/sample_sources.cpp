#include "platform/sound/sample_sources.h"

#include <cmath>
#include <numbers>

namespace platform::sound {
namespace {

constexpr i32 leastRun = 15;  // the fewest blocks that an engine plays between two leaps

}  // namespace

void Playhead::addTo(MixBlock& out, Speed speed, Ramp<f32> gain) const {
    Playhead head = *this;
    for (u32 i = 0; i < blockFrames && !head.ended(); i++) {
        const size_t index = head.place >> placeBits;
        const f32 here = frames[index];
        const f32 next = index + 1 < frames.size() ? frames[index + 1] : repeats ? frames[loopStart] : 0;
        const f32 value = (here + (next - here) * fractionOf(head.place)) * gain.at(i) * sampleScale;
        out[i] += {value, value};
        head.advance(speed.at(i));
    }
}

bool Playhead::advance(u64 distance) {
    place += distance;
    if (!ended()) [[likely]]
        return false;
    if (repeats && loopStart < frames.size())
        place = placeOf(loopStart) + (place - placeOf(loopStart)) % placeOf(frames.size() - loopStart);
    return true;
}

void SampleSource::start(SharedSample toPlay) {
    sample = std::move(toPlay);
    head = sample ? Playhead{sample->frames, sample->loopStart} : Playhead{};
}

bool SampleSource::play(Ramp<f32> pitch, MixBlock* out) {
    if (!sample)
        return false;
    const bool isFile = sample->fileRate != 0;
    head.repeats = isFile ? repeat == Repeat::Always : repeat != Repeat::Never && sample->repeats;
    const f32 ownRate = isFile ? f32(sample->fileRate) / outputRate : 1;
    const Speed speed({pitch.from * ownRate, pitch.to * ownRate});
    if (out)
        head.addTo(*out, speed, {1, 1});
    head.advance(speed.wholeBlock());
    return !head.ended();
}

void EngineSource::configure(SharedSample sample, i32 layerCount, i32 grainCount) {
    const bool playable = sample && layerCount >= 1 && layerCount <= maxLayers;
    waiting = playable ? Layers{std::move(sample), layerCount, u32(std::max(grainCount, 1))} : Layers{};
    loopHasEnded = false;
}

void EngineSource::change() {
    if (!waiting)
        return leap();
    layers = std::move(*waiting);
    waiting.reset();
    choosePart();
    head.repeats = true;
    head.place = head.ended() ? 0 : head.place;
    blocksToLeap = isCut() ? leastRun : -1;
}

std::span<const i16> EngineSource::loop() const {
    if (!layers.sample)
        return {};
    return std::span(layers.sample->frames).first(layers.sample->frames.size() / layers.count);
}

void EngineSource::choosePart() {
    const size_t half = loop().size() / 2;
    head.frames = isCut() ? loop().subspan(idles ? half : 0, half) : loop();
}

void EngineSource::leap() {
    const u32 grains = layers.grains / 2;
    choosePart();
    const u64 part = placeOf(head.frames.size());
    head.place = (head.place + part / grains * (1 + random() % (grains - 1))) % part;
    blocksToLeap = leastRun + i32(random() % (2 * leastRun));
}

void EngineSource::setLayerLevel(i32 layer, i32 level) {
    if (layer >= 0 && layer < maxLayers)
        layerGains[layer].aim(gainOf(level));
}

void EngineSource::setRoughness(i32 pitchUnits) {
    roughness = f32(std::clamp(pitchUnits, 0, unitPitch)) / unitPitch;
}

void EngineSource::start() {
    if (waiting)
        change();
    head.place = 0;
}

void EngineSource::settle() {
    for (Glide& layerGain : layerGains)
        layerGain.arrive();
}

bool EngineSource::play(Ramp<f32> pitch, MixBlock* out) {
    if (blocksToLeap > 0)
        blocksToLeap--;
    if (const bool isLow = pitch.to < idlePitch * (idles ? 1.1f : 1); isLow != idles) {
        idles = isLow;
        blocksToLeap = isCut() ? 0 : -1;
    }
    const Speed speed(roughen(pitch));
    for (i32 i = 0; i < layers.count; i++) {
        const Ramp<f32> layerGain = layerGains[i].nextBlock();
        if (!out || (layerGain.from == 0 && layerGain.to == 0))
            continue;
        Playhead layer = head;
        layer.frames = {head.frames.data() + i * loop().size(), head.frames.size()};
        layer.addTo(*out, speed, layerGain);
    }
    loopHasEnded |= head.advance(speed.wholeBlock());
    return true;
}

Ramp<f32> EngineSource::roughen(Ramp<f32> pitch) {
    constexpr f32 swingsPerSecond = 25;
    swingPhase = std::fmod(swingPhase + swingsPerSecond * blockFrames / outputRate, 1.0f);
    const f32 before = swing;
    swing = roughness / 2 * std::sin(2 * std::numbers::pi_v<f32> * swingPhase);
    return {std::max(pitch.from + before, 0.0f), std::max(pitch.to + swing, 0.0f)};
}

void SpeechSource::start(std::shared_ptr<const SpeechBanks> from, std::span<const i32> toSay) {
    banks = std::move(from);
    message = {};
    std::ranges::copy(toSay, message.begin());
    phrase = {};
    frame = 0;
    if (const u32 event = message[0]; banks && event < banks->events.size())
        phrase =
            std::span(banks->words).subspan(banks->events[event].firstWord, banks->events[event].wordCount);
}

bool SpeechSource::play(Ramp<f32>, MixBlock* out) {
    for (size_t done = 0; done < blockFrames && !phrase.empty();) {
        const std::span<const i16> clip = clipOf(phrase.front());
        const size_t count = std::min(blockFrames - done, clip.size() - frame);
        for (size_t i = 0; out && i < count; i++)
            (*out)[done + i] += Stereo{sampleScale, sampleScale} * clip[frame + i];
        done += count;
        frame += count;
        if (frame == clip.size()) {
            phrase = phrase.subspan(1);
            frame = 0;
        }
    }
    return !phrase.empty();
}

std::span<const i16> SpeechSource::clipOf(SpeechBanks::Word word) const {
    const i64 offset = word.field < message.size() ? message[word.field] : 0;
    const HostVector<SharedSample>& clips = banks->clips.entries;
    return clips[std::clamp<i64>(word.clip + offset, 0, clips.size() - 1)]->frames;
}

}  // namespace platform::sound
