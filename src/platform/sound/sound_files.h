#pragma once

#include <optional>
#include <string_view>

#include "platform/sound/sample.h"

// The files that the driver reads from the disc by itself. A missing or damaged file is refused whole, with
// one line on the console.
namespace platform::sound {

// "AWB1", the number of entries, for each its offset in the file and its bytes, then the samples. Entries may
// share one.
struct WaveBank {
    static constexpr std::string_view signature = "AWB1";

    HostVector<SharedSample> entries;
    u64 sampleBytes = 0;  // as they are stored
};

// What a speech player can say: an event is a phrase, and a phrase is a row of clips.
struct SpeechBanks {
    struct Event {
        u16 firstWord, wordCount;
    };
    struct Word {
        static constexpr u16 noField = 0xFFFF;
        u16 clip;
        u16 field;  // the word of the message that is added to the clip
    };

    HostVector<Event> events;
    HostVector<Word> words;
    WaveBank clips;
};
static_assert(sizeof(SpeechBanks::Event) == 4 && sizeof(SpeechBanks::Word) == 4);

struct SpeechFiles {
    std::string_view directory, words, events, clips;
};

std::optional<WaveBank> decodeWaveBank(std::span<const u8> file);  // prints nothing

WaveBank loadWaveBank(std::string_view path, u32 regionBytes);  // without entries when it is refused
SharedSample loadSoundFile(std::string_view path);
std::shared_ptr<const SpeechBanks> loadSpeechBanks(const SpeechFiles& files);

}  // namespace platform::sound
