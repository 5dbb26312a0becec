#pragma once

#include <variant>

#include "platform/sound/sample_sources.h"
#include "platform/sound/stream_source.h"

namespace platform::sound {

// The sums of the block that is mixed next.
struct BusSums {
    MixBlock dry = {};
    MixBlock wet = {};        // goes through the reverb too
    i32 firstWet = busCount;  // the first of the buses with reverb
    bool heard = false;       // false while nobody listens: voices then only move on

    MixBlock* of(i32 bus) { return !heard ? nullptr : bus >= firstWet ? &wet : &dry; }
};

// What the mixer and the listeners make of a voice.
struct Hearing {
    Stereo gain = {1, 1};
    f32 doppler = 1;
};

// A source with its volume, pitch and pan. It never starts or stops abruptly: what ends is faded out into the
// next block's sums right away, and the source is then free for what follows.
class Voice {
public:
    using Source = std::variant<SampleSource, EngineSource, StreamSource, SpeechSource>;

    Voice(Source from, i32 onBus, i32 statusHandle)
        : bus(onBus), handle(statusHandle), source(std::move(from)) {}

    template <class Kind>
    Kind* as() {  // null for a source of another kind
        return std::get_if<Kind>(&source);
    }

    void setVolume(i32 level) { volume = gainOf(level); }
    void setPitch(i32 units);
    void setPan(i32 position);
    void setPaused(bool on) { paused = on; }

    void play(BusSums& sums, SharedSample sample = nullptr);  // a stream that is playing already goes on
    void changeSample(BusSums& sums, SharedSample sample);    // of a voice that is playing
    void stop(BusSums& sums);
    bool mix(BusSums& sums, Hearing hearing);  // mixes one block; true when the voice ended in it

    bool isPlaying() const { return playing; }
    f64 place() const;  // in samples
    Stereo gain() const { return lastGain; }
    f32 pitchNow() const { return lastPitch; }  // in samples a frame

    const i32 bus, handle;
    i32 sound = noId;
    std::optional<i32> emitter;

private:
    void fadeOut(BusSums& sums);
    void changeEngine(BusSums& sums);
    bool addBlock(BusSums& sums, Source& from, Ramp<f32> pitchRamp, Stereo newGain);

    Source source;
    f32 volume = 1;
    Stereo pan = {1, 1};
    Glide pitch{1}, doppler{1};
    bool playing = false, paused = false;
    bool starting = false;  // nothing has been mixed yet, so nothing has to glide
    Stereo lastGain;
    f32 lastPitch = 1;
};

}  // namespace platform::sound
