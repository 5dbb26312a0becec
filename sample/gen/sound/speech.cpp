#include "sample/gen/sound/speech.h"

#include <iterator>
#include <sstream>

#include "audio/commentary/commentary_speech.h"
#include "core/streams/stored_values.h"
#include "core/text/string.h"
#include "sample/gen/common/files.h"
#include "sample/gen/sound/bank_writer.h"
#include "sample/gen/sound/notes.h"

namespace corvanta::samplegen {
namespace {

constexpr f32 speechRate = 48000;
constexpr f32 noteInterval = 0.14f, noteLength = 0.6f;  // s

// A tuned bar: its overtones lie at about four and ten times its note, and die much sooner.
Clip::Wave marimbaBar(f32 hz) {
    return [hz](f32 time) {
        const f32 envelope = std::min(time / 0.002f, 1.0f) * std::min((noteLength - time) / 0.1f, 1.0f);
        return envelope * (sineOfTurns(hz * time) * decayed(time, 0.2f) +
                           0.35f * sineOfTurns(3.98f * hz * time) * decayed(time, 0.05f) +
                           0.1f * sineOfTurns(9.9f * hz * time) * decayed(time, 0.015f));
    };
}

Clip marimbaCue(const std::string& notes, f32 level) {
    std::istringstream words(notes);
    const std::vector<std::string> names(std::istream_iterator<std::string>(words), {});
    const f32 seconds = f32(names.size() - 1) * noteInterval + noteLength;
    Clip cue{speechRate, false, std::vector<f32>(size_t(seconds * speechRate) + 1)};
    for (size_t i = 0; i < names.size(); ++i)
        cue.add(f32(i) * noteInterval, noteLength, marimbaBar(noteHz(names[i])));
    return cue.withRms(level);
}

}  // namespace

void writeSpeechBanks(const Table& cues, const std::string& made) {
    constexpr u16 plainClip = 0xFFFF;  // no word of the message is added to its number
    struct Phrase {
        u16 firstWord = 0, words = 0;
    };
    std::vector<Phrase> phrases;
    std::vector<std::string> clips;
    std::string words;
    for (const Row& row : cues) {
        const size_t event = size_t(row.integer("event"));
        const u16 number = u16(clips.size());
        phrases.resize(std::max(phrases.size(), event + 1));
        phrases[event] = {number, 1};
        words += bytesOf(number, plainClip);
        const Clip cue = marimbaCue(row["notes"], fromDecibels(row.number("level")));
        clips.push_back(encodeSample({&cue.samples, 1}, false));
    }
    for (const char* const bank : speechBankNames) {
        const std::string stem = made + '/' + lowerCase(speechDirectory).text + bank;
        writeFile(stem + ".idx", bytesOfList(phrases));
        writeFile(stem + ".bin", words);
        writeFile(stem + ".wad", waveBankBytes(clips));
    }
}

}  // namespace corvanta::samplegen
