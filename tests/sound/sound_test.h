#pragma once

#include <gtest/gtest.h>

#include "core/streams/stored_values.h"
#include "sample/gen/sound/bank_writer.h"
#include "sample/gen/sound/clip.h"
#include "sound/sound_bank.h"
#include "sound/sound_proxy.h"
#include "tests/support/booted_iop.h"
#include "tests/support/console.h"
#include "tests/support/sound_commands.h"
#include "tests/support/sound_recording.h"
#include "tests/support/temporary_directory.h"

namespace corvanta {

// The sound client and its driver, with a bank of pure tones on the test's own disc. The clock stands still
// unless the test waits.
class SoundTest : public ::testing::Test {
protected:
    // Tone and OtherTone repeat; Beep lasts 0.07 s; Layers has a loop of each tone.
    enum Entry { Tone, OtherTone, Beep, Layers, OtherLayers };
    static constexpr f32 toneHz = 1000, otherHz = 750;
    static constexpr f32 amplitude = 0.5f;
    static constexpr f64 toneLevel = -9.03;

    static std::vector<f32> sine(f32 hz, f32 turns, size_t frames = 1344) {
        std::vector<f32> samples(frames);
        for (size_t i = 0; i < frames; i++)
            samples[i] = amplitude * samplegen::sineOfTurns(hz * f64(i) / Recording::rate + turns);
        return samples;
    }
    static std::string encoded(std::vector<std::vector<f32>> parts, bool repeats) {
        return samplegen::encodeSample(parts, repeats);
    }
    static std::string toneBank() {
        return samplegen::waveBankBytes(std::vector{
            encoded({sine(toneHz, 0.25f)}, true), encoded({sine(otherHz, 0.75f)}, true),
            encoded({sine(toneHz, 0, 3360)}, false), encoded({sine(toneHz, 0.25f), sine(otherHz, 0)}, true),
            encoded({sine(otherHz, 0.75f), sine(toneHz, 0)}, true)});
    }

    SoundTest() {
        put("tones.awb", toneBank());
        platform::testing::set(platform::settings::Key::Disc, disc.path().c_str());
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        bootedIOP();
    }
    void SetUp() override {
        SoundClient::init(false, 256, 32);
        region = SoundClient::allocSoundMemory(100'000);
        SoundClient::loadWaveBank("tones.awb", region);
        for (int entry = Tone; entry <= OtherLayers; entry++)
            sounds.push_back(std::make_unique<FileSound>(entry, region));
        SentCommands();
    }

    void put(const std::string& name, const std::string& bytes) { disc.write("J4_61873/" + name, bytes); }
    const BankSound* sound(Entry entry) const { return sounds[entry].get(); }
    void play(SoundProxy& voice, Entry entry) const {
        voice.setSound(sound(entry), false);
        voice.play();
    }

    static Recording hear(f32 seconds) {
        SoundClient::flush();
        return platform::testing::mixSeconds(seconds);
    }
    static Recording hearSettled() { return hear(0.25f).last(0.2); }

    TemporaryDirectory disc;
    int region = snd::noId;
    std::vector<std::unique_ptr<BankSound>> sounds;
};

}  // namespace corvanta
