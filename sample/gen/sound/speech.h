#pragma once

#include <map>
#include <string>
#include <vector>

#include "audio/commentary/commentary_speech.h"
#include "platform/sound/sound_files.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/sound/voice.h"

namespace corvanta::samplegen {

// All that the commentator can say in a language, from tables/speech.txt.
class PhraseBook {
public:
    explicit PhraseBook(Tongue spokenTongue);

    std::string textOf(const SpeechMessage& message) const;
    void write(const std::string& stem) const;  // as a speech bank

private:
    using SpeechBanks = platform::sound::SpeechBanks;

    // A word of the game's message, and what each of its values is called.
    struct Choice {
        u16 field;
        std::vector<std::string> names;
    };

    void readNames(const std::map<std::string, Table>& texts);
    void addPart(const Row& row);
    void addPause();  // after the last part

    const Tongue tongue;
    const std::string language;  // its column
    std::map<std::string, Choice> choices;
    std::vector<SpeechBanks::Event> events;
    std::vector<SpeechBanks::Word> words;
    std::vector<std::string> clips;  // the sentence of each
};

void writeSpeechBanks(const std::string& made);

}  // namespace corvanta::samplegen
