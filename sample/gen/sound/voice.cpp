#include "sample/gen/sound/voice.h"

#include <flite/flite.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <span>
#include <sstream>
#include <stdexcept>

#include "platform/types.h"

extern "C" cst_voice* register_cmu_us_slt(const char* folder);

namespace corvanta::samplegen {
namespace {

constexpr f32 outputRate = 48000;

// What a synthesiser has made, and the part of it that is wanted.
struct Utterance {
    std::vector<f32> samples;
    f32 rate;
    f32 start = 0, end = 0;  // s; the end is 0 when all is wanted
};

// The end of a word, as the sentence is written.
f32 endOf(const cst_item* token) {
    return ffeature_float(item_last_daughter(token), "R:SylStructure.daughtern.daughtern.R:Segment.end");
}

Utterance spokenEnglish(std::string sentence) {
    constexpr f32 depth = 0.86f;    // the commentator's is a woman's voice, made this much deeper and slower,
    constexpr f32 stretch = 0.85f;  // but he speaks faster than she does
    static cst_voice* const voice = [] {
        flite_init();
        cst_voice* const made = register_cmu_us_slt(nullptr);
        feat_set_float(made->features, "duration_stretch", stretch);
        return made;
    }();

    // The synthesiser's noise comes from rand(), and every build must say the same.
    static std::mutex speaking;
    const std::scoped_lock alone(speaking);
    std::srand(1);

    const size_t opening = sentence.find('['), closing = sentence.find(']');
    std::erase_if(sentence, [](char c) { return c == '[' || c == ']'; });
    const std::unique_ptr<cst_utterance, decltype(&delete_utterance)> spoken(
        flite_synth_text(sentence.c_str(), voice), &delete_utterance);
    const cst_wave& wave = *utt_wave(spoken.get());

    Utterance made{.samples = {}, .rate = f32(wave.sample_rate) * depth};
    for (const i16 sample : std::span(wave.samples, size_t(wave.num_samples)))
        made.samples.push_back(f32(sample) / 32768);
    if (opening == std::string::npos)
        return made;

    size_t written = 0;  // letters, up to the word's end
    for (const cst_item* token = relation_head(utt_relation(spoken.get(), "Token")); token;
         token = item_next(token)) {
        written = sentence.find(item_feat_string(token, "name"), written) +
                  std::string_view(item_feat_string(token, "name")).size();
        if (written <= opening)
            made.start = endOf(token) / depth;
        else if (written < closing)
            made.end = endOf(token) / depth;
    }
    return made;
}

Utterance spokenFrench(const std::string& sentence) {
    constexpr f32 rate = 22050;
    constexpr size_t headerBytes = 44;
    std::string quoted;
    for (const char c : sentence)
        quoted += c == '\'' ? "'\\''" : std::string(1, c);
    const std::string command = "espeak-ng -v fr -s 185 -p 40 --stdout '" + quoted + "'";
    FILE* const output = popen(command.c_str(), "r");
    std::string bytes(4 << 20, 0);
    if (output)
        bytes.resize(std::fread(bytes.data(), 1, bytes.size(), output));
    if (!output || pclose(output) != 0 || bytes.size() <= headerBytes)
        throw std::runtime_error("espeak-ng doesn't say '" + sentence + "'");

    Utterance made{.samples = {}, .rate = rate};
    for (size_t i = headerBytes; i + 1 < bytes.size(); i += 2)
        made.samples.push_back(f32(i16(u8(bytes[i]) | u8(bytes[i + 1]) << 8)) / 32768);
    return made;
}

// Resamples by a sinc with a smooth window.
Clip atOutputRate(const Utterance& spoken) {
    constexpr int reach = 8;  // samples to either side
    const std::span<const f32> from = spoken.samples;
    Clip clip{outputRate, false, std::vector<f32>(size_t(f32(from.size()) / spoken.rate * outputRate))};
    for (size_t i = 0; i < clip.samples.size(); i++) {
        const f64 place = f64(i) * spoken.rate / outputRate;
        const int before = int(place), last = std::min(before + reach, int(from.size()) - 1);
        const f32 fraction = f32(place - before), wave = sineOfTurns(fraction / 2) / std::numbers::pi_v<f32>;
        for (int at = std::max(before - reach + 1, 0); at <= last; at++) {
            const f32 distance = fraction + f32(before - at), edge = distance / reach;
            const f32 sinc =
                fraction == 0 ? f32(at == before) : ((before - at) % 2 ? -wave : wave) / distance;
            const f32 window = 1 - edge * edge;
            clip.samples[i] += from[size_t(at)] * sinc * window * window;
        }
    }
    return clip;
}

// Evens out loud and quiet syllables.
Clip compressed(const Clip& voice) {
    constexpr f32 attack = 0.003f, release = 0.09f;  // s
    constexpr f32 strength = 0.3f;                   // share of each dB that is taken away
    constexpr f32 floor = 0.1f;                      // of the voice's level: breath isn't raised any further
    const f32 least = floor * voice.rms();
    f32 level = least;
    Clip even = voice;
    for (f32& sample : even.samples) {
        const f32 now = std::abs(sample), time = now > level ? attack : release;
        level += (now - level) * (1 - decayed(1 / voice.rate, time));
        sample /= std::pow(std::max(level, least), strength);
    }
    return even;
}

// The first echoes of a small room.
Clip inABooth(const Clip& voice) {
    struct Echo {
        f32 delay, level;  // s
    };
    constexpr Echo echoes[] = {{0.0071f, 0.14f}, {0.0113f, -0.11f}, {0.0173f, 0.08f}, {0.0239f, -0.06f}};
    const Clip walls = voice.lowPassed(3500);
    Clip heard = voice;
    for (const Echo& echo : echoes)
        for (size_t late = size_t(echo.delay * voice.rate), i = late; i < heard.samples.size(); i++)
            heard.samples[i] += echo.level * walls.samples[i - late];
    return heard;
}

Clip cut(const Clip& voice, f32 start, f32 end) {
    constexpr f32 fade = 0.004f;  // s
    const auto from = voice.samples.begin();
    const Clip piece{
        voice.rate, false,
        std::vector(from + std::ptrdiff_t(start * voice.rate), from + std::ptrdiff_t(end * voice.rate))};
    const f32 length = piece.seconds();
    return piece.shaped(
        [=](f32 time) { return std::clamp(std::min(time, length - time) / fade, 0.0f, 1.0f); });
}

}  // namespace

Clip spokenClip(Tongue tongue, const std::string& sentence) {
    constexpr f32 lowest = 250, highest = 7000, presence = 2600;  // Hz
    constexpr f32 quiet = 0.02f;                                  // of the peak
    constexpr f32 ringing = 0.025f;                               // s
    constexpr f32 drive = 0.2f;
    const Utterance spoken = tongue == Tongue::English ? spokenEnglish(sentence) : spokenFrench(sentence);
    const Clip dry = atOutputRate(spoken);
    const auto isLoud = [threshold = quiet * dry.peak()](f32 sample) { return std::abs(sample) > threshold; };
    const auto first = std::ranges::find_if(dry.samples, isLoud);
    const auto last = std::find_if(dry.samples.rbegin(), dry.samples.rend(), isLoud).base();
    const f32 start = f32(first - dry.samples.begin()) / dry.rate;
    const f32 end = std::min(f32(last - dry.samples.begin()) / dry.rate + ringing, dry.seconds());

    const Clip band = cut(dry, start, end).highPassed(lowest).lowPassed(highest);
    const Clip voice = inABooth(compressed(band + band.bandPassed(presence, 0.5f) * 3)).saturated(drive);
    return cut(voice, std::max(spoken.start - start, 0.0f),
               spoken.end > 0 ? std::min(spoken.end - start, voice.seconds()) : voice.seconds());
}

}  // namespace corvanta::samplegen
