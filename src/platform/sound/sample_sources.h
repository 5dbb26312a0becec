#pragma once

#include <random>

#include "platform/sound/mix_block.h"
#include "platform/sound/sound_files.h"

// The sources of voices that play from sound memory. Each has `play`, which moves it on by one block at a
// pitch in samples a frame, adds its sound to `out` unless that is null, and returns false once it has ended.
namespace platform::sound {

// A place in a stretch of samples, read with linear interpolation.
struct Playhead {
    std::span<const i16> frames;
    u32 loopStart = 0;
    bool repeats = false;
    u64 place = 0;

    bool ended() const { return place >= placeOf(frames.size()); }
    void addTo(MixBlock& out, Speed speed, Ramp<f32> gain) const;  // stays where it is
    bool advance(u64 distance);                                    // true when it has passed the end
};

class SampleSource {
public:
    enum class Repeat { Never, ByMarks, Always };

    void start(SharedSample toPlay);
    void setRepeat(Repeat how) { repeat = how; }  // Always counts as ByMarks for an entry of a bank
    bool play(Ramp<f32> pitch, MixBlock* out);
    u64 place() const { return head.place; }

private:
    SharedSample sample;
    Playhead head;
    Repeat repeat = Repeat::ByMarks;
};

// Loops of equal length that follow one another in a sample, and play in step. Each may be cut into grains,
// which are alike but for their noise: the engine leaps between them, so that its note never repeats. The
// grains in the second half of a cut loop are the engine at idle; they play at low pitches, and only there.
class EngineSource {
public:
    static constexpr i32 maxLayers = 8;
    static constexpr f32 idlePitch = 0.27f;  // in samples a frame
    static constexpr i32 fullEngineLevel = 8192;

    // The new sample waits for the next start or the loop's end.
    void configure(SharedSample sample, i32 layerCount, i32 grainCount);
    bool changeIsDue() const { return waiting ? loopHasEnded || head.ended() : blocksToLeap == 0; }
    void change();
    void setLayerLevel(i32 layer, i32 level);
    void setLevel(i32 level) { engineGain = f32(level) / fullEngineLevel; }
    void setRoughness(i32 pitchUnits);

    void start();
    void settle();  // moves the layers to their levels at once
    bool play(Ramp<f32> pitch, MixBlock* out);
    f32 gain() const { return engineGain; }
    u64 place() const { return head.place; }

private:
    struct Layers {
        SharedSample sample;
        i32 count = 0;
        u32 grains = 1;
    };
    struct LayerGain : Glide {
        LayerGain() : Glide(1) {}
    };

    std::span<const i16> loop() const;  // of the first layer
    bool isCut() const { return layers.grains >= 4 && !loop().empty(); }
    void choosePart();
    void leap();
    Ramp<f32> roughen(Ramp<f32> pitch);

    Layers layers;
    std::optional<Layers> waiting;
    Playhead head;  // in the first layer's loop, or in the half of it that plays
    bool loopHasEnded = false;
    bool idles = false;
    std::minstd_rand random;
    i32 blocksToLeap = -1;  // negative in a loop that isn't cut
    std::array<LayerGain, maxLayers> layerGains;
    f32 engineGain = 1;
    f32 roughness = 0;   // the swing of the pitch, from lowest to highest
    f32 swingPhase = 0;  // in turns
    f32 swing = 0;       // at the end of the last block
};

// Plays the clips of a phrase one after another, at the rate of the output.
class SpeechSource {
public:
    static constexpr i32 maxMessageWords = 64;

    void start(std::shared_ptr<const SpeechBanks> from, std::span<const i32> toSay);  // word 0 is the event
    bool play(Ramp<f32>, MixBlock* out);
    u64 place() const { return placeOf(frame); }

private:
    std::span<const i16> clipOf(SpeechBanks::Word word) const;

    std::shared_ptr<const SpeechBanks> banks;
    std::array<i32, maxMessageWords> message = {};
    std::span<const SpeechBanks::Word> phrase;  // what is left of it
    size_t frame = 0;                           // in its first clip
};

}  // namespace platform::sound
