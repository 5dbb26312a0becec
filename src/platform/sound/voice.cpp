#include "platform/sound/voice.h"

#include <utility>

namespace platform::sound {

void Voice::setPitch(i32 units) { pitch.aim(f32(std::clamp(units, 0, 0xFFFF)) / unitPitch); }

void Voice::setPan(i32 position) {
    const f32 side = f32(std::clamp(position, -fullPan, fullPan)) / fullPan;
    pan = {std::min(1.0f, 1 - side), std::min(1.0f, 1 + side)};
}

void Voice::play(BusSums& sums, SharedSample sample) {
    paused = false;
    if (playing && as<StreamSource>())
        return;
    fadeOut(sums);
    if (auto* const plain = as<SampleSource>())
        plain->start(std::move(sample));
    else if (auto* const engine = as<EngineSource>())
        engine->start();
    playing = starting = true;
}

void Voice::changeSample(BusSums& sums, SharedSample sample) {
    fadeOut(sums);
    as<SampleSource>()->start(std::move(sample));
    starting = true;
}

void Voice::stop(BusSums& sums) {
    auto* const stream = as<StreamSource>();
    if (stream)
        stream->forgetBlocks();  // a producer clears its ring before it stops
    fadeOut(sums);
    if (stream)
        stream->rewind();
    playing = paused = false;
}

bool Voice::mix(BusSums& sums, Hearing hearing) {
    if (!playing || (paused && lastGain == Stereo()))
        return false;
    auto* const engine = as<EngineSource>();
    if (engine && engine->changeIsDue())
        changeEngine(sums);

    doppler.aim(hearing.doppler);
    if (std::exchange(starting, false)) {
        pitch.arrive();
        doppler.arrive();
        if (engine)
            engine->settle();
    }
    const Ramp<f32> own = pitch.nextBlock(), shift = doppler.nextBlock();
    lastPitch = own.to * shift.to;
    const f32 level = paused ? 0 : volume * (engine ? engine->gain() : 1);
    playing = addBlock(sums, source, {own.from * shift.from, lastPitch}, hearing.gain * pan * level);
    if (!playing)
        lastGain = {};
    return !playing;
}

f64 Voice::place() const {
    return f64(std::visit([](const auto& kind) { return kind.place(); }, source)) / f64(placeOf(1));
}

void Voice::fadeOut(BusSums& sums) {
    if (lastGain != Stereo())
        addBlock(sums, source, {lastPitch, lastPitch}, {});
}

// A cross-fade in which both samples are at the same place of their loops, or of two grains.
void Voice::changeEngine(BusSums& sums) {
    Source leaving = *as<EngineSource>();
    addBlock(sums, leaving, {lastPitch, lastPitch}, {});
    as<EngineSource>()->change();
}

bool Voice::addBlock(BusSums& sums, Source& from, Ramp<f32> pitchRamp, Stereo newGain) {
    const Ramp<Stereo> ramp{std::exchange(lastGain, newGain), newGain};
    const auto playInto = [&](MixBlock* out) {
        return std::visit([&](auto& kind) { return kind.play(pitchRamp, out); }, from);
    };
    MixBlock* const sum = sums.of(bus);
    if (!sum || (ramp.from == Stereo() && ramp.to == Stereo()))
        return playInto(nullptr);

    MixBlock block = {};
    const bool goesOn = playInto(&block);
    for (u32 i = 0; i < blockFrames; i++)
        (*sum)[i] += block[i] * ramp.at(i);
    return goesOn;
}

}  // namespace platform::sound
