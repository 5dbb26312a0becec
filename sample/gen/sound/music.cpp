// The menus' music, from the notes of tables/music.txt. It is one loop: what rings on at its end sounds in
// its beginning.

#include <algorithm>
#include <stdexcept>

#include "platform/sound/reverb.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/sound/notes.h"

namespace corvanta::samplegen {
namespace {

constexpr f32 musicRate = 44100;
constexpr f64 beatSeconds = 0.5, eighth = beatSeconds / 2, sixteenth = beatSeconds / 4,
              barSeconds = 4 * beatSeconds;

struct Bar {
    f64 start;
    const Row &notes, &chord, &groove;
};
using Score = std::vector<Bar>;

// A stereo track, with the share of it that goes into the room.
struct Stem {
    Clip left, right;
    f32 send;
};

Score readScore(const std::map<std::string, Table>& tables) {
    const auto named = [&](const char* table, const std::string& name) -> const Row& {
        for (const Row& row : tables.at(table))
            if (row["name"] == name)
                return row;
        throw std::runtime_error("tables/music.txt: " + name + " is not among the " + table);
    };
    Score score;
    for (const Row& bar : tables.at("bars"))
        score.push_back({f64(score.size()) * barSeconds, bar, named("chords", bar["chord"]),
                         named("grooves", bar["groove"])});
    return score;
}

// Calls play(start, sign, seconds) for each sign of a pattern of sixteenths. A dash holds it, a dot is a
// rest.
void forEachSign(const Bar& bar, const char* part, const auto& play) {
    const std::string& pattern = bar.groove[part];
    for (size_t i = 0; i < pattern.size(); i++) {
        const size_t end = std::min(pattern.find_first_not_of('-', i + 1), pattern.size());
        if (pattern[i] != '.' && pattern[i] != '-')
            play(bar.start + f64(i) * sixteenth, pattern[i], f32(f64(end - i) * sixteenth));
    }
}

void addNote(Clip& clip, f64 start, f32 held, f32 release, f32 gain, const Clip::Wave& wave) {
    clip.add(start, held + release,
             [&](f32 time) { return gain * wave(time) * (1 - smoothStep(held, held + release, time)); });
}

Clip echoOf(const Clip& clip, f64 delay) {
    Clip late = clip.lowPassed(2600);
    std::ranges::rotate(late.samples, late.samples.end() - std::ptrdiff_t(delay * musicRate));
    return late;
}

// Echoes a dotted eighth apart, from side to side.
Stem withEchoes(const Clip& clip, f32 share, f32 send) {
    const Clip first = echoOf(clip, 3 * sixteenth) * share, second = echoOf(first, 3 * sixteenth) * 0.6f;
    return {clip + first, clip + second, send};
}

// 1 is the chord's root, 5 its fifth and 8 its octave.
Stem bassStem(const Score& score, Clip clip) {
    for (const Bar& bar : score)
        forEachSign(bar, "bass", [&](f64 start, char sign, f32 held) {
            const f32 hz = noteHz(bar.chord["root"]) * (sign == '8' ? 2 : sign == '5' ? 1.4983f : 1);
            addNote(clip, start, held - 0.02f, 0.04f, 1, pluckedString(hz, 0.55f, 0.72f, musicRate));
        });
    clip = clip.saturated(0.45f).withRms(0.105f);
    return {clip, clip, 0};
}

// Each side has saws of its own, a little out of tune. The filter opens and closes once in a bar.
Stem padStem(const Score& score, Clip silence) {
    constexpr f32 attack = 0.3f, release = 0.5f;
    Dice dice(1);
    Stem stem{silence, silence, 0.5f};
    for (Clip* side : {&stem.left, &stem.right}) {
        for (const Bar& bar : score) {
            struct Saw {
                f32 phase, step;
            };
            std::vector<Saw> saws;
            for (const std::string& note : bar.chord.words("notes"))
                for (const f32 detune : {-0.003f, 0.003f})
                    saws.push_back({dice.between(0, 1),
                                    noteHz(note) * (1 + detune * dice.between(0.4f, 1.4f)) / musicRate});
            SoundFilter filter(SoundFilter::LowPass, 0, 0.9f, musicRate);
            const f32 brightest = f32(bar.groove.number("pad"));
            int count = 0;
            addNote(*side, bar.start, f32(barSeconds), release, 1, [&](f32 time) {
                if (count++ % 128 == 0)
                    filter.tune(brightest * (0.8f - 0.2f * sineOfTurns(time / barSeconds + 0.25)));
                f32 sum = 0;
                for (auto& [phase, step] : saws) {
                    phase += phase + step >= 1 ? step - 1 : step;
                    sum += phase - 0.5f;
                }
                return filter(sum) * smoothStep(0, attack, time);
            });
        }
        *side = side->lowPassed(3500).highPassed(140).withRms(0.055f);
    }
    return stem;
}

// A digit is that note of the chord, an octave up.
Stem arpeggioStem(const Score& score, Clip clip) {
    for (const Bar& bar : score)
        forEachSign(bar, "arpeggio", [&](f64 start, char sign, f32 held) {
            const f32 hz = 2 * noteHz(bar.chord.words("notes").at(size_t(sign - '1')));
            addNote(clip, start, held, 0.12f, 0.05f, pluckedString(hz, 0.16f, 0.68f, musicRate));
        });
    const Stem stem = withEchoes(clip, 0.5f, 0.4f);
    return {stem.left * 0.7f, stem.right * 1.2f, stem.send};
}

// An electric piano's bite, by frequency modulation, over a held tone whose vibrato comes late.
Clip::Wave leadVoice(f32 hz) {
    return [=](f32 time) {
        const f64 turns =
            f64(hz) * time + 0.00012f * hz * smoothStep(0.2f, 0.6f, time) * sineOfTurns(5.3f * time);
        const f32 bite = (0.06f + 0.16f * decayed(time, 0.14f)) * sineOfTurns(turns);
        const f32 tine = 0.12f * decayed(time, 0.06f) * sineOfTurns(7 * turns);
        return (sineOfTurns(turns + bite) + 0.25f * sineOfTurns(2.004 * turns) + tine) *
               smoothStep(0, 0.006f, time) * (0.45f + 0.55f * decayed(time, 0.3f));
    };
}

Stem tuneStem(const Score& score, Clip clip) {
    std::vector<std::string> eighths;
    for (const Bar& bar : score)
        std::ranges::copy(bar.notes.words("tune"), std::back_inserter(eighths));
    for (size_t i = 0, end; i < eighths.size(); i = end) {
        for (end = i + 1; end < eighths.size() && eighths[end] == "-";)
            end++;
        if (eighths[i] != ".")
            addNote(clip, f64(i) * eighth, f32(f64(end - i) * eighth) - 0.03f, 0.12f, 0.15f,
                    leadVoice(noteHz(eighths[i])));
    }
    return withEchoes(clip.highPassed(150), 0.35f, 0.45f);
}

// "x" is a full stroke and "o" a soft one. Snare and hats are played with brushes: their noise swells a
// little.
Stem drumStem(const Score& score, Clip silence) {
    Dice dice(2);
    Clip kick = silence, snare = silence, hats = silence;
    const auto force = [&](char sign) { return (sign == 'x' ? 1 : 0.45f) * dice.between(0.88f, 1); };
    for (const Bar& bar : score) {
        forEachSign(bar, "kick", [&](f64 start, char sign, f32) {
            addNote(kick, start, 0.22f, 0.08f, 0.36f * force(sign), [](f32 time) {
                return sineOfTurns(49 * time + 2.2f * (1 - decayed(time, 0.022f))) * decayed(time, 0.1f);
            });
        });
        forEachSign(bar, "snare", [&](f64 start, char sign, f32) {
            addNote(snare, start, 0.3f, 0.1f, 0.3f * force(sign), [&](f32 time) {
                return dice.around(1) * smoothStep(0, 0.005f, time) * decayed(time, 0.075f) +
                       0.6f * sineOfTurns(190 * time) * decayed(time, 0.035f);
            });
        });
        forEachSign(bar, "hats", [&](f64 start, char sign, f32 held) {
            addNote(hats, start, held, 0.05f, 0.11f * force(sign), [&](f32 time) {
                return dice.around(1) * smoothStep(0, 0.004f, time) * decayed(time, 0.3f * held);
            });
        });
    }
    const Clip middle = kick + snare.highPassed(160).lowPassed(6500);
    hats = hats.highPassed(6000).lowPassed(13000);
    return {middle + hats * 1.25f, middle + hats * 0.7f, 0.12f};
}

// The game's own reverb. It hears the loop's last seconds first.
void addRoom(Stem& mix, const Stem& sent) {
    using namespace platform::sound;
    const auto room = std::make_unique<Reverb>();
    room->setMode(1);
    room->setDepth(fullLevel);
    const size_t length = mix.left.samples.size(), lead = 512 * blockFrames;
    for (size_t first = length - lead; first < 2 * length; first += blockFrames) {
        MixBlock in, out = {};
        for (size_t i = 0; i < blockFrames; i++)
            in[i] = {sent.left.samples[(first + i) % length], sent.right.samples[(first + i) % length]};
        room->add(in, out);
        for (size_t i = 0; first >= length && i < blockFrames && first + i < 2 * length; i++) {
            mix.left.samples[first + i - length] += out[i].left;
            mix.right.samples[first + i - length] += out[i].right;
        }
    }
}

std::string interleaved(const Stem& mix) {
    constexpr f32 peakLevel = -3;  // dB
    const f32 scale = 32767 * fromDecibels(peakLevel) / std::max(mix.left.peak(), mix.right.peak());
    std::vector<i16> samples;
    for (size_t i = 0; i < mix.left.samples.size(); i++)
        for (const Clip* side : {&mix.left, &mix.right})
            samples.push_back(i16(std::lrint(side->samples[i] * scale)));
    return {reinterpret_cast<const char*>(samples.data()), samples.size() * sizeof(i16)};
}

}  // namespace

bool music(char** arguments) {
    const std::map<std::string, Table> tables = readTables("tables/music.txt");
    const Score score = readScore(tables);
    const Clip silence{musicRate, true, std::vector<f32>(size_t(f64(score.size()) * barSeconds * musicRate))};

    Stem mix{silence, silence, 0}, sent = mix;
    for (const auto play : {padStem, arpeggioStem, tuneStem, bassStem, drumStem}) {
        const Stem stem = play(score, silence);
        for (size_t i = 0; i < silence.samples.size(); i++) {
            mix.left.samples[i] += stem.left.samples[i];
            mix.right.samples[i] += stem.right.samples[i];
            sent.left.samples[i] += stem.left.samples[i] * stem.send;
            sent.right.samples[i] += stem.right.samples[i] * stem.send;
        }
    }
    addRoom(mix, sent);
    writeFile(arguments[0], interleaved(mix));
    return true;
}

}  // namespace corvanta::samplegen
